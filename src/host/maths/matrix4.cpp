/*
 * Builds, combines and takes apart 4 x 4 transforms. Placement writes rotation, scale and position
 * into the columns, and rotation() and scale() read them back, which works for mirroring matrices
 * because rotation() divides by the signed lengths that scale() returns. The two projections map
 * the view volume to a cube, and ProjectPoint does the division by w that the perspective one
 * needs. Determinant and Inverse share one set of 2 x 2 minors. The end describes the type by its
 * four columns.
 */
#include "host/maths/matrix4.h"

#include "host/object/describe.h"

namespace host
{

Matrix4 Matrix4::Placement(Vector3 position, const Quaternion& rotation, Vector3 scale)
{
    const Vector3 x = rotation * Vector3::Right * scale.x;
    const Vector3 y = rotation * Vector3::Up * scale.y;
    const Vector3 z = rotation * Vector3::Forward * scale.z;
    // The literal lists whole columns, since storage is column-major: no rotation and a scale of 2
    // along x give 2, 0, 0, 0 as the first four elements.
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

// The result moves an object to `from` with its z axis towards `to`. It maps local to outer space,
// so a view transform needs its Inverse.
Matrix4 Matrix4::LookAt(Vector3 from, Vector3 to, Vector3 up)
{
    return Placement(from, Quaternion::LookRotation(to - from, up), Vector3::One);
}

Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float zNear, float zFar)
{
    // The cotangent of half the angle: 90 degrees give 1 / tan(45) = 1, and a narrower angle gives
    // a larger scale.
    const float scale = 1 / std::tan(verticalDegrees * Mathx::DegreesToRadians / 2);
    Matrix4 result;
    result(0, 0) = scale / aspect;
    result(1, 1) = scale;
    // With zNear 1 and zFar 3 this is -2 and the next element -3. A point at z = -1 gets depth 2 -
    // 3 = -1 over w = 1, and one at z = -3 gets 6 - 3 = 3 over w = 3, so 1.
    result(2, 2) = -(zFar + zNear) / (zFar - zNear);
    result(2, 3) = -2 * zFar * zNear / (zFar - zNear);
    // Makes w equal to -z, which is what shrinks distant points once ProjectPoint divides.
    result(3, 2) = -1;
    return result;
}

Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float zNear, float zFar)
{
    // The z size is near minus far, hence negative, to turn -z into growing depth. That is why
    // sum.z below carries no minus: planes 1 and 3 give depth -z - 2, which is -1 and 1 at the two
    // ends.
    const Vector3 size{right - left, top - bottom, zNear - zFar};
    const Vector3 sum{right + left, top + bottom, zFar + zNear};
    Matrix4 result = Identity;
    for (int i = 0; i < 3; ++i) result(i, i) = 2 / size[i];
    result.SetColumn(3, {-sum.x / size.x, -sum.y / size.y, sum.z / size.z, 1});
    return result;
}

void Matrix4::SetRow(int i, const Vector4& row)
{
    for (int column = 0; column < 4; ++column) (*this)(i, column) = row[column];
}

void Matrix4::SetColumn(int i, const Vector4& column)
{
    for (int row = 0; row < 4; ++row) (*this)(row, i) = column[row];
}

namespace
{

/// The 2 x 2 determinants of the two upper and of the two lower rows, by pairs of columns.
struct Minors {
    float upper[6], lower[6];

    explicit Minors(const Matrix4& a)
    {
        // The order matters: pair i and pair 5 - i together cover all four columns, which
        // Determinant and Inverse rely on.
        static constexpr int pairs[6][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}};
        for (int i = 0; i < 6; ++i) {
            const auto [p, q] = pairs[i];
            upper[i] = a(0, p) * a(1, q) - a(0, q) * a(1, p);
            lower[i] = a(2, p) * a(3, q) - a(2, q) * a(3, p);
        }
    }

    // Laplace expansion along the upper two rows: each upper minor times the lower one of the
    // complementary columns, with the sign of that choice of columns.
    float Determinant() const
    {
        return upper[0] * lower[5] - upper[1] * lower[4] + upper[2] * lower[3] + upper[3] * lower[2] - upper[4] * lower[1] +
               upper[5] * lower[0];
    }
};

}

float Matrix4::Determinant() const
{
    return Minors(*this).Determinant();
}

Matrix4 Matrix4::Inverse() const
{
    const Minors minors(*this);
    // Binds by declaration order, so swapping the fields of Minors would silently exchange u and
    // l.
    const auto& [u, l] = minors;
    const float determinant = minors.Determinant();
    if (determinant == 0) return {};

    const Matrix4& a = *this;
    Matrix4 result;
    // The rows form the adjugate, the transposed cofactors, not yet divided. The first two entries
    // of a row take minors of the lower rows, the last two those of the upper. For Scale by 2 the
    // first entry is 2 * 2 = 4, and over the determinant 8 it becomes 0.5.
    result.SetRow(0, {a(1, 1) * l[5] - a(1, 2) * l[4] + a(1, 3) * l[3], -a(0, 1) * l[5] + a(0, 2) * l[4] - a(0, 3) * l[3],
                      a(3, 1) * u[5] - a(3, 2) * u[4] + a(3, 3) * u[3], -a(2, 1) * u[5] + a(2, 2) * u[4] - a(2, 3) * u[3]});
    result.SetRow(1, {-a(1, 0) * l[5] + a(1, 2) * l[2] - a(1, 3) * l[1], a(0, 0) * l[5] - a(0, 2) * l[2] + a(0, 3) * l[1],
                      -a(3, 0) * u[5] + a(3, 2) * u[2] - a(3, 3) * u[1], a(2, 0) * u[5] - a(2, 2) * u[2] + a(2, 3) * u[1]});
    result.SetRow(2, {a(1, 0) * l[4] - a(1, 1) * l[2] + a(1, 3) * l[0], -a(0, 0) * l[4] + a(0, 1) * l[2] - a(0, 3) * l[0],
                      a(3, 0) * u[4] - a(3, 1) * u[2] + a(3, 3) * u[0], -a(2, 0) * u[4] + a(2, 1) * u[2] - a(2, 3) * u[0]});
    result.SetRow(3, {-a(1, 0) * l[3] + a(1, 1) * l[1] - a(1, 2) * l[0], a(0, 0) * l[3] - a(0, 1) * l[1] + a(0, 2) * l[0],
                      -a(3, 0) * u[3] + a(3, 1) * u[1] - a(3, 2) * u[0], a(2, 0) * u[3] - a(2, 1) * u[1] + a(2, 2) * u[0]});
    for (float& element : result.m) element /= determinant;
    return result;
}

Matrix4 Matrix4::Transposed() const
{
    Matrix4 result;
    for (int i = 0; i < 4; ++i) result.SetRow(i, Column(i));
    return result;
}

Quaternion Matrix4::rotation() const
{
    const Vector3 size = scale();
    const Vector3 x = Column(0).XYZ() / size.x, y = Column(1).XYZ() / size.y, z = Column(2).XYZ() / size.z;
    // A zero size makes the quotients above meaningless, but they are then discarded for Identity.
    return size.x == 0 || size.y == 0 || size.z == 0 ? Quaternion::Identity : Quaternion::FromAxes(x, y, z);
}

Vector3 Matrix4::scale() const
{
    const Vector3 x = Column(0).XYZ(), y = Column(1).XYZ(), z = Column(2).XYZ();
    // Negative when the axes form a mirrored set. The matrix doesn't tell which axis was flipped,
    // so x takes the sign: a scale of (2, -3, 1) reads back as (-2, 3, 1), with a half turn about
    // z in rotation().
    const float side = Mathx::Sign(Vector3::Dot(Vector3::Cross(x, y), z));
    return {x.Length() * side, y.Length(), z.Length()};
}

Vector3 Matrix4::ProjectPoint(Vector3 p) const
{
    const Vector4 projected = *this * Vector4{p.x, p.y, p.z, 1};
    return projected.XYZ() / projected.w;
}

// Each column of b is carried through a, so the product applies b first and then a.
Matrix4 operator*(const Matrix4& a, const Matrix4& b)
{
    Matrix4 result;
    for (int i = 0; i < 4; ++i) result.SetColumn(i, a * b.Column(i));
    return result;
}

Vector4 operator*(const Matrix4& m, const Vector4& v)
{
    return m.Column(0) * v.x + m.Column(1) * v.y + m.Column(2) * v.z + m.Column(3) * v.w;
}

// Each column is compared with the tolerance of Vector4, so this is not a bitwise test.
bool operator==(const Matrix4& a, const Matrix4& b)
{
    for (int i = 0; i < 4; ++i) {
        if (!(a.Column(i) == b.Column(i))) return false;
    }
    return true;
}

// The column index is a template argument so that the two lambdas need no captures.
template <int Column>
static void DescribeColumn(TypeBuilder<Matrix4>& t, const char* name)
{
    t.SavedProperty(
        name, [](const Matrix4& m) { return m.Column(Column); }, [](Matrix4& m, Vector4 to) { m.SetColumn(Column, to); });
}

static void Describe(TypeBuilder<Matrix4>& t)
{
    t.Name("Host.Matrix4");
    DescribeColumn<0>(t, "right");
    DescribeColumn<1>(t, "up");
    DescribeColumn<2>(t, "forward");
    DescribeColumn<3>(t, "position");
}

static const Registered<Matrix4> registered;

}
