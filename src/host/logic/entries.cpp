/*
 * Gives a client a flat C interface to the one `ClientWorld`: most functions turn plain numbers
 * into the library's types, forward the call and write the answer through out pointers. The client
 * looks the functions up by name with `FindEntry`, registers its callbacks, hands over the Lua
 * state with `coreInit` and then calls `coreRun` for each rendered frame. Functions that take a
 * scene id work on that scene, the other scene queries on the one that is entered at the moment.
 * The return value mostly tells whether there is an answer, and many functions leave the out
 * pointers untouched when there is none.
 */
#include "host/logic/entries.h"

#include "host/logic/client_world.h"
#include "host/logic/script_codec.h"

#include <zlib.h>

// The C interface of `clientworld`. Texts are UTF-8 and valid during the call only, booleans are 32-bit numbers.

using namespace host;

namespace
{

// The state behind the entries lives in this one object, which is why no entry takes a world as a
// parameter.
ClientWorld& World()
{
    return ClientWorld::Get();
}

// Null while no scene is entered, so the entries test it before they use it. It is asked for anew
// on each call and not kept, because the entered scene can change between two calls of the client.
VoxelScene* Scene()
{
    return World().voxels.entered();
}

Vector3 Place(VoxelPoint point)
{
    // An int holds up to 2,147,483,647, so after the clamp more than 1,100,000,000 is left for
    // sums. A coordinate of 2,000,000,000 becomes 1,000,000,000. Without the clamp, turning a
    // large float back into an int would be undefined.
    const auto at = [](int voxel) { return float(std::clamp(voxel, -1'000'000'000, 1'000'000'000)); };  // the scene counts on
    return {at(point.x), at(point.y), at(point.z)};
}

void Set(VoxelPoint point, int32_t* x, int32_t* y, int32_t* z)
{
    *x = point.x;
    *y = point.y;
    *z = point.z;
}

// Hands out a list point by point, as a C caller can't take a vector. The size is set even for an
// index out of range, so index -1 asks for the count alone; x, y and z then stay as they were.
bool PointOf(const std::vector<VoxelPoint>& points, int32_t index, int32_t* size, int32_t* x, int32_t* y, int32_t* z)
{
    *size = static_cast<int32_t>(points.size());
    if (index < 0 || index >= *size) return false;
    Set(points[index], x, y, z);
    return true;
}

// Passes the bytes to the caller, who owns the block and gives it back through `freeCEBuffer`.
// Null means that there is no result, and `length` is then not written.
void* Copied(const std::optional<std::string>& bytes, int32_t* length)
{
    if (!bytes) return nullptr;
    *length = static_cast<int32_t>(bytes->size());
    // The extra byte is there because malloc(0) may return null, which would pass for a failure.
    // It isn't written, so the copy has no terminating zero and its end is known from `length`
    // alone.
    void* const copy = std::malloc(bytes->size() + 1);  // never none, even for no bytes
    return std::memcpy(copy, bytes->data(), bytes->size());
}

}

extern "C" {

// ---- callbacks

void regActivate(void (*callback)(uint32_t))
{
    World().hooks.activate = callback;
}

void regLogicControl(void (*callback)(int32_t))
{
    World().hooks.logicControl = callback;
}

void setGetIpCallback(void (*callback)(const char*, const char*))
{
    World().hooks.addresses = callback;
}

void setReadFileContentCallback(void* callback)
{
    // The client passes an untyped pointer, and the cast takes its type from the hook. The
    // compiler can't check it: the function must take a name and a pointer to the size, and return
    // the bytes.
    World().hooks.readFile = reinterpret_cast<decltype(ClientHooks::readFile)>(callback);
}

void setFreeFileByteCallback(void* callback)
{
    World().hooks.freeFile = reinterpret_cast<decltype(ClientHooks::freeFile)>(callback);
}

void regUserLogPrinter(int32_t (*printer)(LogicLogLevel, const char*))
{
    // This is the same slot that `logOpenEx` fills, so the later of the two calls decides which
    // printer is used.
    World().hooks.printLine = printer;
}

// ---- paths and scripts. This library has no scripts of its own, so it needs no settings for them.

void ignoreText(const char* text) {}
// The functions that ignore their argument each serve several names in `FindEntry`: a client that
// looks such a name up finds a function it can call, and the call changes nothing.
void ignoreSetting(int32_t value) {}
void ignoreCallback(void* callback) {}
// Answers true although nothing is kept, so that a client that checks the result goes on.
int32_t ignorePath(const char* path)
{
    return true;
}
// The one path setting with an effect. The assignment copies the text, which is needed because the
// caller's text is gone after the call; `path` must not be null.
int32_t setAssetsPatchFilePath(const char* path)
{
    World().patchFolder = path;
    return true;
}
// Neither value is kept: `compressAndEncrypt` and `decryptAndDecompress` get their key and vector
// with each call.
void setPatchDecryptKeyIV(const char* key, const char* iv) {}

// Key and vector are read up to their terminating zero and must then have 16 characters, or the
// result is null. The data goes by `len`, which must not be negative, and may contain zeros.
void* compressAndEncrypt(int32_t* outLen, const void* buf, int32_t len, const char* key, const char* iv)
{
    return Copied(ScriptCodec::Pack({static_cast<const char*>(buf), static_cast<size_t>(len)}, key, iv), outLen);
}

// Bytes that don't carry the codec's mark come back as a plain copy, so a caller can pass any
// script without knowing whether it is packed. The result is freed in the same way in both cases.
void* decryptAndDecompress(int32_t* outLen, const void* buf, int32_t len, const char* key, const char* iv)
{
    return Copied(ScriptCodec::Unpack({static_cast<const char*>(buf), static_cast<size_t>(len)}, key, iv), outLen);
}

// The block comes from this library's malloc and has to return to the same C runtime, which
// needn't be the one the client uses. Null is allowed and does nothing.
void freeCEBuffer(void* buf)
{
    std::free(buf);
}

// ---- life

int32_t coreInit(lua_State* L, const char* userPath, const char* scriptPath)
{
    // Only the Lua state is passed on; the two paths have no effect.
    return World().Start(L);
}

void coreReady() {}

// A call is not one logic frame. Logic frames are due 15 times a second, so at 60 rendered frames
// a second about one call in four has one to run.
void coreRun()
{
    World().Run();
}

void coreExit()
{
    World().Stop();
}

// Returns no address, only whether the request was taken. The texts arrive later, through the
// callback set with `setGetIpCallback`, during a `coreRun`.
int32_t getIp()
{
    return World().AskAddresses();
}

uint64_t coreGetServerTime()
{
    return World().ServerTime();
}

// ---- actors

int32_t onCreateActorRenderFinish(uint32_t id, ActorBlock* block)
{
    // For an id without an actor the block is reset, so the client reads default values there and
    // not what its memory held before.
    if (Actor* const actor = World().Find(id)) {
        actor->Attach(block);
        return true;
    }
    *block = {};
    return false;
}

int32_t onDestroyActorRenderFinish(uint32_t id)
{
    // An unknown id is no error: nothing is done, and false tells the client so.
    Actor* const actor = World().Find(id);
    if (actor) actor->Detach();
    return actor != nullptr;
}

// ---- the main player

void setPlayerJoystickDirAndDirectlyMove(int32_t dir, int32_t yDir, int32_t dx, int32_t dy, int32_t dz, int32_t speedFactor,
                                         int32_t ignoreFly, int32_t useDst)
{
    Actor* const player = World().MainActor();
    if (!player) return;
    // The call has three forms. With `useDst` the player steers to the point; otherwise a `dir` of
    // 0 or more turns it, and a negative one drops its steps. The speed factor counts in 255ths,
    // so 51 gives 0.2, while 0 or less means 1. `yDir` and `ignoreFly` are not read.
    if (useDst)
        player->Steer(Place({dx, dy, dz}), dir, speedFactor > 0 ? speedFactor / 255.0f : 1);
    else if (dir >= 0)
        player->Face(dir);
    else
        player->DropSteps();
}

void playerGoDirection(int32_t dir, int32_t frame)
{
    if (Actor* const player = World().MainActor()) player->HoldHeading(dir, frame);
}

// Sets `useDst`, so the point decides the move, and passes -1 as there is no heading to give.
void playerNavMove(int32_t dx, int32_t dy, int32_t dz, int32_t speedFactor)
{
    setPlayerJoystickDirAndDirectlyMove(-1, -1, dx, dy, dz, speedFactor, 0, 1);
}

void playerDirectlyMove(int32_t dx, int32_t dy, int32_t dz, int32_t speedFactor, int32_t ignoreFly)
{
    playerNavMove(dx, dy, dz, speedFactor);
}

// With `useDst` at 0 the point and the speed factor are not read, so the zeros for them mean
// nothing. Only the sign and value of `dir` count: 0 or more turns the player, -1 drops its steps.
void setPlayerJoystickDir(int32_t dir)
{
    setPlayerJoystickDirAndDirectlyMove(dir, -1, 0, 0, 0, 0, 0, 0);
}

void setPlayerWorldPos(int32_t x, int32_t y, int32_t z, int32_t dir)
{
    if (Actor* const player = World().MainActor()) player->Follow(Place({x, y, z}), dir);
}

void getPlayerWorldPos(int32_t* x, int32_t* y, int32_t* z, int32_t* dir)
{
    // There is no return value to report a missing player, so it shows as a default point with
    // `dir` -1.
    const Actor* const player = World().MainActor();
    Set(player ? player->place() : VoxelPoint{}, x, y, z);
    *dir = player ? player->dir : -1;
}

// ---- voxel scenes

int32_t InitVoxelWorld(const char* path)
{
    return World().voxels.Open(path);
}

void UnInitVoxelWorld()
{
    World().voxels.Close();
}

// `isPartition` has no effect: scenes are created in the same way with and without it.
int32_t CreateScene(int32_t id, const char* name, int32_t isPartition)
{
    return World().voxels.Create(id, name);
}

void DestroyScene(int32_t id)
{
    World().voxels.Destroy(id);
}

int32_t CreateCubiodObject(int32_t sceneId, int32_t id, int32_t length, int32_t width, int32_t height, int32_t rotation,
                           int32_t customData, VoxelPoint position)
{
    VoxelScene* const scene = World().voxels.Find(sceneId);
    // A box without extent in one of its directions is refused, as is one for an unknown scene.
    if (!scene || length <= 0 || width <= 0 || height <= 0) return false;
    // The ground plan comes first, with the middle of the box, its extents and its rotation, then
    // its height. The heights are a grid of tops, and a box needs just one, hence 1 across. With y
    // 200 and height 300 it reaches from 200 to 500.
    scene->SetBox(id, {float(position.x),
                       float(position.z),
                       float(length),
                       float(width),
                       float(rotation),
                       float(position.y),
                       {float(position.y + height)},
                       1,
                       customData});
    return true;
}

int32_t CreateDynamicObject(int32_t sceneId, int32_t id, const char* modelName, VoxelPoint position)
{
    return false;  // there are no models
}

int32_t RemoveDynamicObject(int32_t sceneId, int32_t id)
{
    // Removes what `CreateCubiodObject` has set under this id, since `CreateDynamicObject` adds
    // nothing to a scene.
    VoxelScene* const scene = World().voxels.Find(sceneId);
    return scene && scene->RemoveBox(id);
}

// The two corners differ in kind: the minimum is given as floats, as the scene stores it, and the
// far corner as whole voxel coordinates.
int32_t queryVoxelSceneSetting(float* minX, float* minY, float* minZ, int32_t* maxX, int32_t* maxY, int32_t* maxZ)
{
    if (!Scene()) return false;
    *minX = Scene()->minimum.x;
    *minY = Scene()->minimum.y;
    *minZ = Scene()->minimum.z;
    Set(Scene()->farCorner(), maxX, maxY, maxZ);
    return true;
}

int32_t GetCurVoxelSceneMemory()
{
    // The count is cut to 32 bits for the C interface. No entered scene counts as 0, not as an
    // error.
    return Scene() ? static_cast<int32_t>(Scene()->MemoryUsed()) : 0;
}

// Asks the voxel world as a whole, where `GetCurVoxelSceneMemory` asks the entered scene only.
int32_t getCoreMemStat()
{
    return static_cast<int32_t>(World().voxels.MemoryUsed());
}

/// The buffer has 16-bit heights, the row with the highest z first, as fractions of the terrain's full height.
int32_t addOrChangeVoxelTerrain(int32_t id, const char* name, float x, float y, float z, const uint8_t* src, int32_t srcSize,
                                int32_t srcX, int32_t srcZ, int32_t terrainX, int32_t terrainZ, int32_t maxHeight,
                                int32_t sampleLevel)
{
    // Each sample takes two bytes. The product is formed in 64 bits, as 40,000 by 40,000 samples
    // would need 3,200,000,000 bytes, more than an int32_t holds. A longer buffer is accepted.
    // Failure is -1 and success 0 here, unlike the true and false of the other entries.
    if (!Scene() || !src || srcX < 1 || srcZ < 1 || int64_t(srcX) * srcZ * 2 > srcSize || terrainX < 1 || terrainZ < 1) return -1;
    // The corner comes in world units and is needed in voxels, counted from the scene's origin:
    // with an origin at x 10, an x of 12 becomes 200.
    const Vector3 corner = World().ToVoxel({x, y, z});
    const float width = float(terrainX) * VoxelScene::ColumnSize, depth = float(terrainZ) * VoxelScene::ColumnSize;
    // A shape is placed by its middle, so half the extent is added to the corner.
    VoxelShape terrain{corner.x + width / 2, corner.z + depth / 2, width, depth};
    terrain.heightsAcross = srcX;
    // Walks the rows from the last to the first, because the shape wants the lowest z first. With
    // 2 samples across and 3 rows, the samples are taken in the order 4, 5, 2, 3, 0, 1.
    for (int row = srcZ; row-- > 0;) {
        for (int i = row * srcX; i < (row + 1) * srcX; ++i) {
            // The low byte comes first: the bytes 0 and 128 make 32768, which is half of 65536, so
            // a `maxHeight` of 6000 puts this sample 3000 above the corner. The largest sample,
            // 65535, stays just below the full height.
            terrain.heights.push_back(corner.y + float(src[2 * i] | src[2 * i + 1] << 8) / 65536 * maxHeight);
        }
    }
    terrain.customData = 1;  // ground
    std::vector<Actor*> standing;
    // This has to be asked before the terrain is replaced: afterwards an actor that stood on the
    // old ground can't be told from one that was in the air.
    for (auto& [actorId, actor] : World().actors) {
        if (actor.StandsOnGround(*Scene())) standing.push_back(&actor);
    }
    Scene()->SetTerrain(id, std::move(terrain));
    // Comes after the change, so that the new ground is what they meet. The pointers still hold,
    // because a std::map doesn't move its elements.
    for (Actor* const actor : standing) actor->Fall();
    return 0;
}

int32_t getCompressedTerrainData(const void* src, int32_t srcSize, void* des, int32_t* desSize)
{
    // `desSize` works both ways: it brings the room in `des` and takes away the length written.
    // zlib fails when the room is too small, and `desSize` then keeps its value. The local is
    // needed because zlib's length type can be wider than 32 bits.
    uLongf length = *desSize;
    if (compress(static_cast<Bytef*>(des), &length, static_cast<const Bytef*>(src), srcSize) != Z_OK) return false;
    *desSize = static_cast<int32_t>(length);
    return true;
}

// ---- lines and moves through a scene

int32_t RaycastLerp(int32_t sceneId, VoxelPoint origin, VoxelPoint end, int32_t layers, VoxelPoint* firstPoint,
                    int32_t* customData, VoxelPoint* normal)
{
    const VoxelScene* const scene = World().voxels.Find(sceneId);
    // Without a scene nothing is in the way, so the line counts as free up to its end. The result
    // is true for a free line, not for a hit.
    const VoxelTrace trace = scene ? scene->Raycast(origin, end, layers) : VoxelTrace{true, end, end};
    *firstPoint = trace.point;
    *customData = trace.span.customData;
    *normal = trace.normal;
    return trace.free;
}

int32_t Raycast(int32_t sceneId, VoxelPoint origin, VoxelPoint end, int32_t layers, VoxelPoint* firstPoint, int32_t* customData)
{
    // `RaycastLerp` writes the normal in every case, so it needs a place for it even though this
    // caller has no use for one.
    VoxelPoint normal;
    return RaycastLerp(sceneId, origin, end, layers, firstPoint, customData, &normal);
}

int32_t CheckMove(int32_t sceneId, VoxelPoint origin, VoxelPoint end, uint16_t maxStep, uint16_t characterHigh,
                  int32_t needOnGround, int32_t layers, VoxelPoint* hitPoint, int32_t* customData)
{
    const VoxelScene* const scene = World().voxels.Find(sceneId);
    // A missing scene blocks the move at its origin, the opposite of what `RaycastLerp` does. On
    // the ground only x and z of the end count, since walking finds its own height; `maxStep` and
    // `characterHigh` matter for walking only.
    const VoxelTrace trace = !scene         ? VoxelTrace{false, origin}
                             : needOnGround ? scene->Walk(origin, end.x, end.z, maxStep, characterHigh, layers)
                                            : scene->Fly(origin, end, layers);
    *hitPoint = trace.last;
    *customData = trace.span.customData;
    return trace.free;
}

int32_t voxelTestMoveEx(int32_t x, int32_t y, int32_t z, int32_t endX, int32_t endZ, int32_t* lastX, int32_t* lastY,
                        int32_t* lastZ, int32_t climbHeight)
{
    // Without a scene the last place is not written, so the caller must look at the result before
    // using it.
    if (!Scene()) return false;
    const VoxelTrace trace = Scene()->Walk({x, y, z}, endX, endZ, climbHeight);
    Set(trace.last, lastX, lastY, lastZ);
    return trace.free;
}

int32_t playerVoxelTestMove(int32_t endX, int32_t endZ, int32_t* lastX, int32_t* lastY, int32_t* lastZ)
{
    const Actor* const player = World().MainActor();
    if (!player) return false;
    const VoxelPoint from = player->place();
    // Same test as for any other place, but from where the player is and with the usual climbing
    // height.
    return voxelTestMoveEx(from.x, from.y, from.z, endX, endZ, lastX, lastY, lastZ, VoxelScene::ClimbHeight);
}

int32_t voxelTestFly(int32_t x, int32_t y, int32_t z, int32_t endX, int32_t endY, int32_t endZ, int32_t* lastX, int32_t* lastY,
                     int32_t* lastZ)
{
    if (!Scene()) return false;
    const VoxelTrace trace = Scene()->Fly({x, y, z}, {endX, endY, endZ});
    Set(trace.last, lastX, lastY, lastZ);
    return trace.free;
}

int32_t playerVoxelTestFly(int32_t endX, int32_t endY, int32_t endZ, int32_t* lastX, int32_t* lastY, int32_t* lastZ)
{
    const Actor* const player = World().MainActor();
    if (!player) return false;
    const VoxelPoint from = player->place();
    return voxelTestFly(from.x, from.y, from.z, endX, endY, endZ, lastX, lastY, lastZ);
}

int32_t voxelTestDive(int32_t x, int32_t y, int32_t z, int32_t endX, int32_t endY, int32_t endZ, int32_t* minLayer,
                      int32_t* maxLayer, int32_t* customData)
{
    // The span is written even without a scene, with its default values and a result of false,
    // unlike in `voxelTestFly`.
    const VoxelTrace trace = Scene() ? Scene()->Dive({x, y, z}, {endX, endY, endZ}) : VoxelTrace{false};
    *minLayer = trace.span.minLayer;
    *maxLayer = trace.span.maxLayer;
    *customData = trace.span.customData;
    return trace.free;
}

// ---- ground and water

int32_t getVoxelGroundHeight(int32_t x, int32_t y, int32_t z, int32_t* height, int32_t* customData)
{
    // The height is asked of `SurfaceAt` at the top of the span, and isn't simply the span's own
    // top. With nothing below, the height is set to `MostHeight` and the result is false.
    const ColumnSpan* const span = Scene() ? Scene()->Below({x, y, z}) : nullptr;
    *height = span ? Scene()->SurfaceAt({x, span->maxLayer, z}) : VoxelScene::MostHeight;
    *customData = span ? span->customData : 0;
    return span != nullptr;
}

int32_t isVoxelPosInWater(int32_t x, int32_t y, int32_t z)
{
    return Scene() && Scene()->Holding({x, y, z}, VoxelLayers::Water);
}

int32_t getWaterDepth(int32_t x, int32_t y, int32_t z, int32_t* depth)
{
    const ColumnSpan* const span = Scene() ? Scene()->Below({x, y, z}) : nullptr;
    // The span found below must itself be water: if it is solid, the answer is false. The depth is
    // the thickness of the water and doesn't depend on y: water from 200 to 500 gives 300.
    if (!span || !span->IsOn(VoxelLayers::Water)) return false;
    *depth = span->maxLayer - span->minLayer;
    return true;
}

int32_t getWaterSurface(int32_t x, int32_t y, int32_t z, int32_t tolerance, int32_t* surface, int32_t* bottom)
{
    // Here the point may miss the water by up to the tolerance, whereas `isVoxelPosInWater` wants
    // it inside.
    const ColumnSpan* const water = Scene() ? Scene()->WaterNear({x, y, z}, tolerance) : nullptr;
    if (!water) return false;
    *surface = water->maxLayer;
    *bottom = water->minLayer;
    return true;
}

int32_t getDiveFloatInfo(int32_t x, int32_t y, int32_t z, int32_t* reachable, int32_t* surface)
{
    // The point must lie in water. Something solid above can keep a diver from the surface: with
    // the surface at 500 and a ceiling at 350, `reachable` is 350.
    const ColumnSpan* const water = Scene() ? Scene()->Holding({x, y, z}, VoxelLayers::Water) : nullptr;
    if (!water) return false;
    *surface = water->maxLayer;
    *reachable = std::min<int>(water->maxLayer, Scene()->Ceiling({x, y, z}));
    return true;
}

int32_t checkVoxelExistAtPoint(int32_t x, int32_t y, int32_t z, int32_t* minLayer, int32_t* maxLayer, int32_t* customData)
{
    // All bits are set, so a span on any layer counts.
    const ColumnSpan* const span = Scene() ? Scene()->Holding({x, y, z}, ~0) : nullptr;
    if (!span) return false;
    *minLayer = span->minLayer;
    *maxLayer = span->maxLayer;
    *customData = span->customData;
    return true;
}

int32_t querySpanYIndex(int32_t x, int32_t y, int32_t z, int32_t* index)
{
    // The index is the distance from the first span of the column, so the third span gives 2. This
    // works because `Below` points into the same array that `ColumnAt` returns.
    const ColumnSpan* const span = Scene() ? Scene()->Below({x, y, z}, ~0) : nullptr;
    if (!span) return false;
    *index = static_cast<int32_t>(span - Scene()->ColumnAt({x, y, z}).data());
    return true;
}

int32_t getAroundSpanInfoAtPoint(int32_t x, int32_t y, int32_t z, ColumnSpan* spans, int32_t range)
{
    // The caller provides the array, and nothing here tells its length: it must have room for the
    // spans that belong to `range`.
    if (Scene()) Scene()->Around({x, y, z}, range, spans);
    return Scene() != nullptr;
}

int32_t getVoxelAvoidColliderPos(int32_t x, int32_t y, int32_t z, int32_t below, int32_t above, int32_t ignoreWater,
                                 int32_t* desX, int32_t* desY, int32_t* desZ)
{
    // The out pointers are written only when a place was found.
    const auto place = Scene() ? Scene()->FindRoom({x, y, z}, below, above, ignoreWater) : std::nullopt;
    if (place) Set(*place, desX, desY, desZ);
    return place.has_value();
}

// ---- ways through the air and the water

int32_t checkSpaceNavHasPath(int32_t x, int32_t y, int32_t z, int32_t desX, int32_t desY, int32_t desZ, int32_t ignoreWater)
{
    return World().voxels.HasWay({x, y, z}, {desX, desY, desZ}, ignoreWater);
}

int32_t testSpaceNavMove(int32_t x, int32_t y, int32_t z, int32_t desX, int32_t desY, int32_t desZ, int32_t ignoreWater)
{
    return World().voxels.FindWay({x, y, z}, {desX, desY, desZ}, ignoreWater);
}

// Starts a search that goes on after the call. The client then asks `hasSpaceNaviEnd` until it
// returns true, and fetches the points with `querySpaceNavPos`; `stopTestSpaceNav` gives the
// search up.
int32_t asyncTestSpaceNavMove(int32_t x, int32_t y, int32_t z, int32_t desX, int32_t desY, int32_t desZ, int32_t ignoreWater)
{
    return World().voxels.StartSearch({x, y, z}, {desX, desY, desZ}, ignoreWater);
}

int32_t hasSpaceNaviEnd(int32_t* success)
{
    // Two answers in one: the result tells that the search is over, `success` that it found a way.
    // Ended without success means there is none to fetch.
    bool hasFound = false;
    const bool hasEnded = World().voxels.HasSearchEnded(hasFound);
    *success = hasFound;
    return hasEnded;
}

void stopTestSpaceNav()
{
    World().voxels.StopSearch();
}

int32_t querySpaceNavPos(int32_t index, int32_t* size, int32_t* x, int32_t* y, int32_t* z)
{
    return PointOf(World().voxels.way, index, size, x, y, z);
}

int32_t querySearchNode(int32_t index, int32_t* size, int32_t* x, int32_t* y, int32_t* z)
{
    // Gives the places that the search looked at, where `querySpaceNavPos` gives the way itself.
    return PointOf(World().voxels.searched, index, size, x, y, z);
}

int32_t setSpaceNavMaxSearchCount(int32_t count)
{
    World().voxels.mostSearched = count;
    return true;
}

// ---- log

void logOpenEx(const char* userPath, int32_t onlyLogToStd, int32_t (*printer)(LogicLogLevel, const char*))
{
    // Only the printer is used; the path and `onlyLogToStd` have no effect.
    World().hooks.printLine = printer;
}

void logEx(LogicLogLevel level, const char* line)
{
    World().Log(level, line);
}

void coreSetLogEnable(int32_t enable)
{
    World().logEnabled = enable;
}

// The enum is based on int32_t, so it passes through the C interface as a 32-bit number.
void coreSetLogLevel(LogicLogLevel level)
{
    World().logLevel = level;
}
}

// Compares whole names, with case. The pointer comes back without its type, so the caller has to
// cast it to the exact signature. `name` must not be null.
void* host::FindEntry(const char* name)
{
// Takes the text from the function's own name, so the two can't drift apart. Names written out by
// hand belong to shared functions and must keep their exact spelling, `enalbeExternalLuaScript`
// included, or the lookup misses them.
#define ENTRY(name) {#name, reinterpret_cast<void*>(&name)}
    static const std::pair<std::string_view, void*> entries[] = {
        ENTRY(regActivate),
        ENTRY(regLogicControl),
        {"regShowSkillArea", reinterpret_cast<void*>(&ignoreCallback)},
        {"regGetPlayerLogicY", reinterpret_cast<void*>(&ignoreCallback)},
        ENTRY(setGetIpCallback),
        ENTRY(setReadFileContentCallback),
        ENTRY(setFreeFileByteCallback),
        {"setFileExistCallback", reinterpret_cast<void*>(&ignoreCallback)},
        ENTRY(regUserLogPrinter),
        {"addSearchPath", reinterpret_cast<void*>(&ignoreText)},
        {"enalbeExternalLuaScript", reinterpret_cast<void*>(&ignoreSetting)},
        {"setDebugFilePath", reinterpret_cast<void*>(&ignorePath)},
        {"setPatchFilePath", reinterpret_cast<void*>(&ignorePath)},
        {"setDefaultFilePath", reinterpret_cast<void*>(&ignorePath)},
        {"setAssetsDebugFilePath", reinterpret_cast<void*>(&ignorePath)},
        ENTRY(setAssetsPatchFilePath),
        {"setAssetsDefaultFilePath", reinterpret_cast<void*>(&ignorePath)},
        {"setEnablePatchDecrypt", reinterpret_cast<void*>(&ignoreSetting)},
        ENTRY(setPatchDecryptKeyIV),
        {"setEnablePatchDecompress", reinterpret_cast<void*>(&ignoreSetting)},
        ENTRY(compressAndEncrypt),
        ENTRY(decryptAndDecompress),
        ENTRY(freeCEBuffer),
        ENTRY(coreInit),
        ENTRY(coreReady),
        ENTRY(coreRun),
        ENTRY(coreExit),
        {"setRSAKey", reinterpret_cast<void*>(&ignoreText)},
        ENTRY(getIp),
        ENTRY(coreGetServerTime),
        ENTRY(onCreateActorRenderFinish),
        ENTRY(onDestroyActorRenderFinish),
        ENTRY(setPlayerJoystickDirAndDirectlyMove),
        ENTRY(playerGoDirection),
        ENTRY(playerNavMove),
        ENTRY(playerDirectlyMove),
        ENTRY(setPlayerJoystickDir),
        ENTRY(setPlayerWorldPos),
        ENTRY(getPlayerWorldPos),
        ENTRY(InitVoxelWorld),
        ENTRY(UnInitVoxelWorld),
        {"EnableExternalVoxel", reinterpret_cast<void*>(&ignoreSetting)},
        ENTRY(CreateScene),
        ENTRY(DestroyScene),
        ENTRY(CreateCubiodObject),
        ENTRY(CreateDynamicObject),
        ENTRY(RemoveDynamicObject),
        ENTRY(queryVoxelSceneSetting),
        ENTRY(GetCurVoxelSceneMemory),
        ENTRY(getCoreMemStat),
        ENTRY(addOrChangeVoxelTerrain),
        ENTRY(getCompressedTerrainData),
        ENTRY(RaycastLerp),
        ENTRY(Raycast),
        ENTRY(CheckMove),
        ENTRY(voxelTestMoveEx),
        ENTRY(playerVoxelTestMove),
        ENTRY(voxelTestFly),
        ENTRY(playerVoxelTestFly),
        ENTRY(voxelTestDive),
        ENTRY(getVoxelGroundHeight),
        ENTRY(isVoxelPosInWater),
        ENTRY(getWaterDepth),
        ENTRY(getWaterSurface),
        ENTRY(getDiveFloatInfo),
        ENTRY(checkVoxelExistAtPoint),
        ENTRY(querySpanYIndex),
        ENTRY(getAroundSpanInfoAtPoint),
        ENTRY(getVoxelAvoidColliderPos),
        ENTRY(checkSpaceNavHasPath),
        ENTRY(testSpaceNavMove),
        ENTRY(asyncTestSpaceNavMove),
        ENTRY(hasSpaceNaviEnd),
        ENTRY(stopTestSpaceNav),
        ENTRY(querySpaceNavPos),
        ENTRY(querySearchNode),
        ENTRY(setSpaceNavMaxSearchCount),
        {"setInfLoopTimeout", reinterpret_cast<void*>(&ignoreSetting)},
        {"setLuaCallTimeout", reinterpret_cast<void*>(&ignoreSetting)},
        ENTRY(logOpenEx),
        ENTRY(logEx),
        ENTRY(coreSetLogEnable),
        ENTRY(coreSetLogLevel),
    };
#undef ENTRY
    for (const auto& [known, function] : entries) {
        if (known == name) return function;
    }
    return nullptr;
}
