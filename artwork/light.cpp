// Renders one picture: a few large soft lamps, things with smooth skins, no glass and no mirrors.
//
// Only shadows and the light between things need random rays. They change slowly, so they are gathered once for each
// pixel and smoothed within one thing; colours, prints and highlights are computed exactly, OVER x OVER times a pixel.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <embree3/rtcore.h>
#include <vector>

namespace {
struct V {
    float x = 0, y = 0, z = 0;
};
V operator+(V a, V b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
V operator-(V a, V b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
V operator*(V a, V b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
V operator*(V a, float k) { return {a.x * k, a.y * k, a.z * k}; }
float dot(V a, V b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
V cross(V a, V b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
V unit(V a) { return a * (1 / std::sqrt(std::max(dot(a, a), 1e-20f))); }
V mix(V a, V b, float t) { return a + (b - a) * t; }
float clamp(float x) { return std::clamp(x, 0.0f, 1.0f); }
float fifth(float x) { return x * x * x * x * x; }

constexpr float pi = 3.14159265f;
constexpr int OVER = 3, LAMPS = 5, SPOTS = 5, AROUND = 12;
constexpr int SHADOWS[LAMPS] = {8, 4, 4, 3, 3};
constexpr int CHANNELS = LAMPS + 4;  // how much of each lamp is seen; light from around, and its share that is sky

struct Lamp {
    V at, colour;
    float size, power;
};
constexpr Lamp lamps[LAMPS] = {{{-2.8f, -5.2f, 4.4f}, {1, 0.95f, 0.90f}, 2.2f, 590},  // key
                               {{4.5f, -5.0f, 0.2f}, {0.84f, 0.91f, 1}, 4.0f, 95},    // fill
                               {{0.5f, -4.0f, -4.0f}, {1, 0.86f, 0.78f}, 3.0f, 90},   // light from the desk
                               {{3.0f, 3.4f, 3.2f}, {1, 0.96f, 0.9f}, 2.0f, 150},     // edges
                               {{-3.4f, 3.2f, 1.6f}, {0.8f, 0.9f, 1}, 2.0f, 70}};
const V sky = V{0.86f, 0.91f, 1.0f} * 0.36f;
}  // namespace

extern "C" {
struct Material {
    float base[3], top[3], from, to;  // a gradient upwards from `base` to `top` when to > from
    float rough, spec, coat, sheen, fuzz, glow;
    float wide, high;  // of the print on the front
    int32_t columns, rows;
    const float* print;  // linear colours with straight alpha, bottom row first
};
struct Part {
    const float *points, *rest;  // in the scene, and where the point was when the thing was made
    const uint32_t* quads;
    int32_t pointCount, quadCount, thing;
    Material skin;
};
}

namespace {
struct Hit {
    int part = -1;
    V at, rest, normal;
};

class Scene {
  public:
    Scene(const Part* parts, int count) : parts_(parts), normals_(count) {
        device_ = rtcNewDevice("threads=1,set_affinity=0");
        scene_ = rtcNewScene(device_);
        for (int i = 0; i < count; ++i) add(i);
        rtcCommitScene(scene_);
    }
    ~Scene() {
        rtcReleaseScene(scene_);
        rtcReleaseDevice(device_);
    }
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    const Part& part(int i) const { return parts_[i]; }

    Hit first(V from, V way) const {
        RTCRayHit r{};
        start(r.ray, from, way, 100);
        r.hit.geomID = RTC_INVALID_GEOMETRY_ID;
        RTCIntersectContext context;
        rtcInitIntersectContext(&context);
        rtcIntersect1(scene_, &context, &r);
        if (r.hit.geomID == RTC_INVALID_GEOMETRY_ID) return {};
        const Part& p = parts_[r.hit.geomID];
        const uint32_t* q = p.quads + 4 * r.hit.primID;
        const float u = r.hit.u, v = r.hit.v;
        const bool near = u + v <= 1;  // which of the quad's two triangles
        const uint32_t corner[3] = {near ? q[0] : q[2], near ? q[1] : q[3], near ? q[3] : q[1]};
        const float k[3] = {near ? 1 - u - v : u + v - 1, near ? u : 1 - u, near ? v : 1 - v};
        Hit hit{static_cast<int>(r.hit.geomID), from + way * r.ray.tfar, {}, {}};
        for (int i = 0; i < 3; ++i) {
            const float* s = p.rest + 3 * corner[i];
            hit.rest = hit.rest + V{s[0], s[1], s[2]} * k[i];
            hit.normal = hit.normal + normals_[r.hit.geomID][corner[i]] * k[i];
        }
        hit.normal = unit(hit.normal);
        return hit;
    }

    bool free(V from, V way, float far) const {
        RTCRay ray{};
        start(ray, from, way, far);
        RTCIntersectContext context;
        rtcInitIntersectContext(&context);
        rtcOccluded1(scene_, &context, &ray);
        return ray.tfar >= 0;
    }

  private:
    static void start(RTCRay& r, V from, V way, float far) {
        r.org_x = from.x, r.org_y = from.y, r.org_z = from.z;
        r.dir_x = way.x, r.dir_y = way.y, r.dir_z = way.z;
        r.tnear = 0.0005f, r.tfar = far, r.mask = 0xffffffff;
    }

    void add(int i) {
        const Part& p = parts_[i];
        RTCGeometry g = rtcNewGeometry(device_, RTC_GEOMETRY_TYPE_QUAD);
        std::memcpy(rtcSetNewGeometryBuffer(g, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, 12, p.pointCount),
                    p.points, 12ul * p.pointCount);
        std::memcpy(rtcSetNewGeometryBuffer(g, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT4, 16, p.quadCount), p.quads,
                    16ul * p.quadCount);
        rtcCommitGeometry(g);
        rtcAttachGeometryByID(scene_, g, i);
        rtcReleaseGeometry(g);
        auto point = [&](uint32_t k) { return V{p.points[3 * k], p.points[3 * k + 1], p.points[3 * k + 2]}; };
        auto& normals = normals_[i];
        normals.resize(p.pointCount);
        for (int k = 0; k < p.quadCount; ++k) {
            const uint32_t* q = p.quads + 4 * k;
            const V n = cross(point(q[2]) - point(q[0]), point(q[3]) - point(q[1]));
            for (int c = 0; c < 4; ++c) normals[q[c]] = normals[q[c]] + n;
        }
        for (V& n : normals) n = unit(n);
    }

    const Part* parts_;
    std::vector<std::vector<V>> normals_;
    RTCDevice device_;
    RTCScene scene_;
};

// --- light -------------------------------------------------------------------
V spot(const Lamp& l, float angle, float radius) {  // a place on the lamp's disk, which faces the middle of the scene
    const V n = unit(l.at * -1.0f), a = unit(cross(n, {0, 0, 1})), b = cross(n, a);
    return l.at + (a * std::cos(angle) + b * std::sin(angle)) * (radius * l.size / 2);
}

struct Spots {
    V at[LAMPS][SPOTS];
    Spots() {
        for (int l = 0; l < LAMPS; ++l)
            for (int s = 0; s < SPOTS; ++s) at[l][s] = spot(lamps[l], s * 2 * pi / SPOTS, 0.7f);
    }
};
const Spots spots;

// Light that arrives at a point from one place of a lamp, without regard to what stands between.
float arriving(const Lamp& l, V from, V at, V& way) {
    way = from - at;
    const float far = dot(way, way);
    way = way * (1 / std::sqrt(far));
    return l.power / 4 * std::max(dot(way, unit(l.at)), 0.0f) / far;
}

V colourOf(const Material& m, V rest) {
    V c{m.base[0], m.base[1], m.base[2]};
    if (m.to > m.from) {
        const float t = clamp((rest.z - m.from) / (m.to - m.from));
        c = mix(c, {m.top[0], m.top[1], m.top[2]}, t * t * (3 - 2 * t));
    }
    return c;
}

float random(uint32_t& s) {
    s = s * 747796405u + 2891336453u;
    const uint32_t w = ((s >> ((s >> 28) + 4)) ^ s) * 277803737u;
    return static_cast<float>((w >> 22) ^ w) * 0x1p-32f;
}

// What is seen of each lamp, and the light from around. A seed gives the same rays in every frame, so clips don't
// flicker.
void gather(const Scene& scene, const Hit& h, int x, int y, float* out) {
    uint32_t seed = static_cast<uint32_t>((x & 63) + 64 * (y & 63)) * 9781u + 17u;
    const V from = h.at + h.normal * 0.004f;
    for (int l = 0; l < LAMPS; ++l) {
        const float turn = random(seed) * 2 * pi, ring = random(seed);
        int seen = 0, sent = 0;
        for (int s = 0; s < SHADOWS[l]; ++s) {
            const float r = std::sqrt((s + ring) / SHADOWS[l]);
            const V way = spot(lamps[l], turn + s * 2.39996f, r) - from;
            const float far = std::sqrt(dot(way, way));
            if (dot(way, h.normal) <= 0) continue;
            ++sent;
            seen += scene.free(from, way * (1 / far), far);
        }
        out[l] = sent ? static_cast<float>(seen) / sent : 1;
    }
    const V a = unit(cross(h.normal, std::abs(h.normal.z) < 0.9f ? V{0, 0, 1} : V{1, 0, 0})), b = cross(h.normal, a);
    V sum;
    int open = 0;
    const float turn = random(seed) * 2 * pi, ring = random(seed);
    for (int s = 0; s < AROUND; ++s) {
        const float r2 = (s + ring) / AROUND, angle = turn + s * 2.39996f, r = std::sqrt(r2);
        const V way = a * (r * std::cos(angle)) + b * (r * std::sin(angle)) + h.normal * std::sqrt(1 - r2);
        const Hit other = scene.first(from, way);
        if (other.part < 0) {
            sum = sum + sky;
            ++open;
            continue;
        }
        const V there = other.at + other.normal * 0.004f;
        V light = sky * (0.5f * pi);
        for (int l = 0; l < 3; ++l) {
            V to;
            const float k = arriving(lamps[l], lamps[l].at, there, to) * std::max(dot(to, other.normal), 0.0f);
            if (k > 0 && scene.free(there, to, 20)) light = light + lamps[l].colour * k;
        }
        const V colour = colourOf(scene.part(other.part).skin, other.rest);
        const float grey = dot(colour, {0.3f, 0.6f, 0.1f});  // full colours would look like stains on a chin
        sum = sum + light * mix(colour, {grey, grey, grey}, 0.5f) * (1 / pi);
    }
    out[LAMPS] = sum.x / AROUND, out[LAMPS + 1] = sum.y / AROUND, out[LAMPS + 2] = sum.z / AROUND;
    out[LAMPS + 3] = static_cast<float>(open) / AROUND;
}

// --- skins -------------------------------------------------------------------
float lattice(int x, int y, int z) {
    uint32_t s = static_cast<uint32_t>(x) * 73856093u ^ static_cast<uint32_t>(y) * 19349663u ^
                 static_cast<uint32_t>(z) * 83492791u;
    return random(s);
}

float wool(V p) {
    const float fx = std::floor(p.x), fy = std::floor(p.y), fz = std::floor(p.z);
    auto ease = [](float t) { return t * t * (3 - 2 * t); };
    const float x = ease(p.x - fx), y = ease(p.y - fy), z = ease(p.z - fz);
    const int i = static_cast<int>(fx), j = static_cast<int>(fy), k = static_cast<int>(fz);
    auto line = [&](int b, int c) { return std::lerp(lattice(i, b, c), lattice(i + 1, b, c), x); };
    return std::lerp(std::lerp(line(j, k), line(j + 1, k), y), std::lerp(line(j, k + 1), line(j + 1, k + 1), y), z);
}

V fluffy(V n, V rest, float strength) {
    const V p = rest * 85.0f;
    const float h = wool(p), e = 0.3f;
    const V g{wool(p + V{e, 0, 0}) - h, wool(p + V{0, e, 0}) - h, wool(p + V{0, 0, e}) - h};
    return unit(n - (g - n * dot(g, n)) * (strength * 0.5f / e));
}

void look(const Material& m, const Hit& h, V& colour, V& glow) {
    colour = colourOf(m, h.rest);
    float shine = m.glow;
    if (m.print && h.rest.y < 0) {
        const float x = (h.rest.x / m.wide + 0.5f) * m.columns - 0.5f, y = (h.rest.z / m.high + 0.5f) * m.rows - 0.5f;
        const int i = static_cast<int>(std::floor(x)), j = static_cast<int>(std::floor(y));
        if (i >= 0 && j >= 0 && i + 1 < m.columns && j + 1 < m.rows) {
            float c[4];
            for (int k = 0; k < 4; ++k) {
                const float* p = m.print + 4 * (static_cast<size_t>(j) * m.columns + i) + k;
                const float* q = p + 4 * static_cast<size_t>(m.columns);
                c[k] = std::lerp(std::lerp(p[0], p[4], x - i), std::lerp(q[0], q[4], x - i), y - j);
            }
            if (c[3] > 0) colour = mix(colour, V{c[0], c[1], c[2]} * (1 / c[3]), c[3]);
            shine *= 1 - c[3];
        }
    }
    glow = V{1.0f, 0.254f, 0.107f} * shine;
}

float highlight(float alpha, float nh, float nl, float nv) {
    const float a = alpha * alpha, d = nh * nh * (a - 1) + 1, k = alpha / 2;
    return a / (pi * d * d) / (4 * (nl * (1 - k) + k) * (nv * (1 - k) + k));
}

V shade(const Material& m, const Hit& h, V colour, V glow, V eye, const float* light) {
    const V n = m.fuzz > 0 ? fluffy(h.normal, h.rest, m.fuzz) : h.normal;
    const V view = unit(eye - h.at);
    const float nv = std::max(dot(n, view), 0.05f), alpha = m.rough * m.rough, f0 = 0.08f * m.spec;
    V around{light[LAMPS], light[LAMPS + 1], light[LAMPS + 2]};
    if (m.glow > 0)
        around = around + V{0.42f, 0.31f, 0.26f} * (1 - light[LAMPS + 3]);  // skin lets light through: no dirty shadows
    V out = glow + colour * around;
    const V fibre = mix({1, 1, 1}, colour * (1 / std::max(dot(colour, {0.3f, 0.6f, 0.1f}), 1e-3f)), 0.5f) * m.sheen;
    out = out + sky * (light[LAMPS + 3] * (f0 + (std::max(1 - m.rough, f0) - f0) * fifth(1 - nv)));
    for (int l = 0; l < LAMPS; ++l) {
        if (light[l] <= 0) continue;
        V sum;
        for (int s = 0; s < SPOTS; ++s) {
            V way;
            const float arrives = arriving(lamps[l], spots.at[l][s], h.at, way), nl = dot(n, way);
            if (nl <= 0) continue;
            const V half = unit(way + view);
            const float nh = std::max(dot(n, half), 0.0f), f = fifth(1 - std::max(dot(way, half), 0.0f));
            const float gloss = highlight(alpha, nh, nl, nv) * (f0 + (1 - f0) * f) +
                                m.coat * 0.25f * highlight(0.12f, nh, nl, nv) * (0.04f + 0.96f * f);
            sum = sum + (colour * (1 / pi) + fibre * (f / pi) + V{gloss, gloss, gloss}) * (nl * arrives);
        }
        out = out + sum * lamps[l].colour * (light[l] / SPOTS);
    }
    return out;
}

// --- picture -----------------------------------------------------------------
// A little more colour and contrast; a soft shoulder above 0.75, so that nothing burns out; then sRGB.
V developed(V c) {
    const float grey = dot(c, {0.2126f, 0.7152f, 0.0722f});
    auto one = [&](float x) {
        x = 0.42f * std::pow(std::max(grey + (x - grey) * 1.06f, 0.0f) / 0.42f, 1.08f);
        if (x > 0.75f) x = 1 - 0.25f * std::exp(-(x - 0.75f) / 0.25f);
        return x <= 0.0031308f ? x * 12.92f : 1.055f * std::pow(x, 1 / 2.4f) - 0.055f;
    };
    return {one(c.x), one(c.y), one(c.z)};
}

struct Pixel {
    Hit hit;
    V colour, glow;
    float light[CHANNELS];
};

// One thing in one colour, or nothing, also in the pixels around: the middle stands for the whole pixel.
bool even(const std::vector<Pixel>& pixels, int w, int h, int x, int y) {
    const Pixel& p = pixels[static_cast<size_t>(y) * w + x];
    for (int v = std::max(y - 1, 0); v <= std::min(y + 1, h - 1); ++v)
        for (int u = std::max(x - 1, 0); u <= std::min(x + 1, w - 1); ++u) {
            const Pixel& q = pixels[static_cast<size_t>(v) * w + u];
            const V off = q.colour - p.colour;
            if (q.hit.part != p.hit.part || dot(off, off) > 4e-5f ||
                dot(q.hit.normal, p.hit.normal) < 0.97f * (p.hit.part >= 0))
                return false;
        }
    return true;
}

// A 5 x 5 kernel whose steps grow, within one thing and on one side of a fold.
void smooth(std::vector<Pixel>& pixels, int w, int h, int step) {
    constexpr float kernel[3] = {0.375f, 0.25f, 0.0625f};
    std::vector<Pixel> out = pixels;
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            Pixel& p = out[static_cast<size_t>(y) * w + x];
            if (p.hit.part < 0) continue;
            float sum[CHANNELS] = {}, weight = 0;
            for (int j = -2; j <= 2; ++j)
                for (int i = -2; i <= 2; ++i) {
                    const int u = x + i * step, v = y + j * step;
                    if (u < 0 || v < 0 || u >= w || v >= h) continue;
                    const Pixel& q = pixels[static_cast<size_t>(v) * w + u];
                    if (q.hit.part != p.hit.part) continue;
                    const V d = q.hit.at - p.hit.at;
                    const float fold = 1 - dot(p.hit.normal, q.hit.normal), off = dot(d, p.hit.normal) / (0.02f * step);
                    const float k = kernel[std::abs(i)] * kernel[std::abs(j)] * std::exp(-12 * fold - off * off);
                    weight += k;
                    for (int c = 0; c < CHANNELS; ++c) sum[c] += q.light[c] * k;
                }
            for (int c = 0; c < CHANNELS; ++c) p.light[c] = sum[c] / weight;
        }
    pixels.swap(out);
}

// The light at a place within a pixel, from the pixels around it that show the same thing.
bool nearby(const std::vector<Pixel>& pixels, int w, int h, int x, int y, float dx, float dy, const Hit& hit,
            float* light) {
    std::fill_n(light, CHANNELS, 0.0f);
    float weight = 0;
    for (int v = std::max(y - 1, 0); v <= std::min(y + 1, h - 1); ++v)
        for (int u = std::max(x - 1, 0); u <= std::min(x + 1, w - 1); ++u) {
            const Pixel& q = pixels[static_cast<size_t>(v) * w + u];
            if (q.hit.part != hit.part) continue;
            const float far = std::max(1 - std::abs(u - x - dx), 0.02f) * std::max(1 - std::abs(v - y - dy), 0.02f);
            const float k = far * std::exp(-12 * (1 - dot(hit.normal, q.hit.normal)));
            weight += k;
            for (int c = 0; c < CHANNELS; ++c) light[c] += q.light[c] * k;
        }
    for (int c = 0; c < CHANNELS; ++c) light[c] /= std::max(weight, 1e-9f);
    return weight > 1e-6f;
}
}  // namespace

extern "C" void render(const Part* parts, int count, int w, int h, float distance, float plane, uint8_t* rgba,
                       uint8_t* things) {
    const Scene scene(parts, count);
    const V eye{0, plane - distance, 0};
    auto seen = [&](float x, float y) {
        return scene.first(eye, unit(V{(x / w - 0.5f) * 2, plane, (0.5f - y / h) * 3} - eye));
    };
    std::vector<Pixel> pixels(static_cast<size_t>(w) * h);
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            Pixel& p = pixels[static_cast<size_t>(y) * w + x];
            p.hit = seen(x + 0.5f, y + 0.5f);
            things[&p - pixels.data()] = p.hit.part < 0 ? 0 : static_cast<uint8_t>(scene.part(p.hit.part).thing);
            if (p.hit.part < 0) continue;
            look(scene.part(p.hit.part).skin, p.hit, p.colour, p.glow);
            gather(scene, p.hit, x, y, p.light);
        }
    for (int step : {1, 2}) smooth(pixels, w, h, step);

    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            const Pixel& p = pixels[static_cast<size_t>(y) * w + x];
            const int over = even(pixels, w, h, x, y) ? 1 : OVER;
            V sum;
            int filled = 0;
            for (int k = 0; k < over * over; ++k) {
                const int row = k / over;
                const float dx = (k % over + 0.5f) / over - 0.5f, dy = (row + 0.5f) / over - 0.5f;
                const Hit hit = over == 1 ? p.hit : seen(x + 0.5f + dx, y + 0.5f + dy);
                if (hit.part < 0) continue;
                const Material& skin = scene.part(hit.part).skin;
                V colour, glow;
                look(skin, hit, colour, glow);
                float light[CHANNELS];
                if (!nearby(pixels, w, h, x, y, dx, dy, hit, light)) gather(scene, hit, x, y, light);
                sum = sum + developed(shade(skin, hit, colour, glow, eye, light));
                ++filled;
            }
            uint8_t* out = rgba + 4 * (&p - pixels.data());
            const float k = filled ? 255.0f / filled : 0;
            out[0] = static_cast<uint8_t>(std::clamp(sum.x * k + 0.5f, 0.0f, 255.0f));
            out[1] = static_cast<uint8_t>(std::clamp(sum.y * k + 0.5f, 0.0f, 255.0f));
            out[2] = static_cast<uint8_t>(std::clamp(sum.z * k + 0.5f, 0.0f, 255.0f));
            out[3] = static_cast<uint8_t>(filled * 255 / (over * over));
        }
}
