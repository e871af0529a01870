#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/object/name_map.h"

#include <vector>

namespace Draxen::Game
{

/// The authored tables about characters.
class CharacterData : public DataAsset
{
public:
    struct CharacterHeadOffset {
        std::string skeleton;  // "20001_3", or "20001_skeleton" for the sub id 0
        int heightIndex = 0;

        static void Describe(TypeBuilder<CharacterHeadOffset>& t);
    };

    /// A face that players may sculpt and paint.
    struct CharacterFaceCustomData {
        int physicque = 0, subModelID = 0;

        static void Describe(TypeBuilder<CharacterFaceCustomData>& t);
    };

    /// Which hair models have an ambient-occlusion texture.
    struct FacialTexConfig {
        std::vector<std::string> facialDiffuseTex;

        /// The texture's bundle, or an empty text without one. `assetName` is set either way.
        std::string GetTexPath(int physiqueID, int hairID, std::string& assetName) const;

        static void Describe(TypeBuilder<FacialTexConfig>& t);
    };

    /// The extra bones of one part, in parallel lists.
    struct PrefabSkeletonData {
        bool isLodHD = false;  // counts only for hair
        int modelId = 0;
        std::vector<std::string> parentName, tranName;
        std::vector<Vector3> localPos, localScale;
        std::vector<Quaternion> localRotate;

        static void Describe(TypeBuilder<PrefabSkeletonData>& t);
    };

    /// The extra bones of a physique's parts. Of two entries for one model the later counts; null without any.
    struct AdditionBoneByPhysiqueIdData {
        int physiqueId = 0;
        std::vector<PrefabSkeletonData> hairConfigList, bodyConfigList, beardConfigList;

        void Initialize();                                                               // after the lists have changed
        const PrefabSkeletonData* GetHairSkeletonData(int modelID, bool islodhd) const;  // falls back to the ordinary entry
        const PrefabSkeletonData* GetBodySkeletonData(int modelID) const;
        const PrefabSkeletonData* GetBeardSkeletonData(int modelID) const;

        static void Describe(TypeBuilder<AdditionBoneByPhysiqueIdData>& t);

    private:
        std::unordered_map<uint32_t, size_t> hairDic, bodyDic, beardDic;  // places in the lists
    };

    std::vector<Vector3> heightIndexArray;
    std::vector<CharacterHeadOffset> headDataArray;
    std::vector<CharacterFaceCustomData> faceCustomDataArray;
    FacialTexConfig facialTexConfig;
    std::vector<AdditionBoneByPhysiqueIdData> additionBoneConfig;
    std::vector<std::string> rimConfigs;  // the rim glows to preload

    Vector3 GetHeadOffset(std::string_view key) const;  // zero when unknown

    static void Describe(TypeBuilder<CharacterData>& t);

protected:
    void OnEnable() override;

private:
    NameMap<int> headOffsetDict;
};

}
