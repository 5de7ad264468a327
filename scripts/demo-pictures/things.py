"""What lies about in the photos, and what it is made of. All measures are metres."""
import math
import random

import bpy
from mathutils import Vector, noise

PAPERS = ""


class Stuff:
    """A material. Nodes are made by their short name, with what goes into them."""

    def __init__(self, colour=(0.8, 0.8, 0.8), rough=0.5, **more):
        self.made = bpy.data.materials.new("stuff")
        self.made.use_nodes = True
        self.tree = self.made.node_tree
        self.skin = self.tree.nodes["Principled BSDF"]
        self.put(self.skin.inputs["Base Color"], colour)
        self.put(self.skin.inputs["Roughness"], rough)
        for name, value in more.items():
            self.put(self.skin.inputs[name.replace("_", " ")], value)

    def put(self, socket, value):
        if isinstance(value, bpy.types.NodeSocket):
            self.tree.links.new(value, socket)
        elif hasattr(socket.default_value, "__len__") and len(socket.default_value) == 4 and len(value) == 3:
            socket.default_value = (*value, 1)
        else:
            socket.default_value = value

    def node(self, kind, takes=None, **settings):
        made = self.tree.nodes.new("ShaderNode" + kind)
        for name, value in settings.items():
            setattr(made, name, value)
        for name, value in (takes or {}).items():
            self.put(made.inputs[name], value)
        return made

    def place(self, scale=(1, 1, 1), kind="Object"):
        at = self.node("TexCoord").outputs[kind]
        return self.node("Mapping", {"Vector": at, "Scale": scale}).outputs[0]

    def noise(self, at, scale, detail=6, rough=0.55, distortion=0.0):
        return self.node(
            "TexNoise",
            {"Vector": at, "Scale": scale, "Detail": detail, "Roughness": rough, "Distortion": distortion},
        ).outputs["Fac"]

    def ramp(self, value, stops):
        made = self.node("ValToRGB", {"Fac": value})
        colours = made.color_ramp.elements
        while len(colours) < len(stops):
            colours.new(0.5)
        for stop, (at, colour) in zip(colours, stops):
            stop.position = at
            stop.color = (*colour, 1)
        return made.outputs[0]

    def maths(self, does, a, b=0.0):
        made = self.node("Math", operation=does)
        self.put(made.inputs[0], a)
        self.put(made.inputs[1], b)
        return made.outputs[0]

    def mix(self, share, a, b, how="MIX"):
        return self.node("MixRGB", {"Fac": share, "Color1": a, "Color2": b}, blend_type=how).outputs[0]

    def bump(self, height, strength=0.2, distance=0.001):
        made = self.node("Bump", {"Height": height, "Strength": strength, "Distance": distance})
        self.put(self.skin.inputs["Normal"], made.outputs[0])
        return self


def printed(paper, rough=0.6, fibres=0.15, **more):
    """What a browser has drawn, on paper or card."""
    stuff = Stuff(rough=rough, **more)
    picture = stuff.node("TexImage", {"Vector": stuff.node("TexCoord").outputs["UV"]}, extension="EXTEND")
    picture.image = bpy.data.images.load(f"{PAPERS}/{paper}.png")
    # Ink fades a little, and paper is never white.
    faded = stuff.mix(1.0, picture.outputs[0], (0.88, 0.875, 0.86), "MULTIPLY")
    blotches = stuff.ramp(stuff.noise(stuff.place(), 35, 4), [(0.3, (0.95, 0.945, 0.93)), (0.7, (1, 1, 1))])
    stuff.put(stuff.skin.inputs["Base Color"], stuff.mix(1.0, faded, blotches, "MULTIPLY"))
    return stuff.bump(stuff.noise(stuff.place(), 900, 3), fibres, 0.0002)


def wood(dark=(0.13, 0.06, 0.028), light=(0.42, 0.24, 0.12), board=0.14, rough=0.42):
    """Oiled boards along x: each has its own tone and its own grain."""
    stuff = Stuff()
    at = stuff.node("SeparateXYZ", {"Vector": stuff.place()})
    across = stuff.maths("DIVIDE", stuff.maths("ADD", at.outputs["Y"], board * 0.4), board)
    number = stuff.maths("FLOOR", across)
    within = stuff.maths("FRACT", across)
    chance = stuff.node("TexWhiteNoise", {"W": number}, noise_dimensions="1D").outputs["Value"]
    shifted = stuff.node(
        "CombineXYZ",
        {"X": stuff.maths("ADD", at.outputs["X"], stuff.maths("MULTIPLY", chance, 37)), "Y": at.outputs["Y"], "Z": chance},
    ).outputs[0]
    long = stuff.node("Mapping", {"Vector": shifted, "Scale": (1.1, 13, 1)}).outputs[0]
    fine = stuff.node("Mapping", {"Vector": shifted, "Scale": (9, 420, 1)}).outputs[0]
    rings = stuff.noise(long, 3.2, 7, 0.66, 0.7)
    bands = stuff.maths("FRACT", stuff.maths("MULTIPLY", rings, 15))
    soft = stuff.maths("PINGPONG", bands, 0.5)
    fibres = stuff.noise(fine, 1.0, 4, 0.6)
    grain = stuff.maths("ADD", stuff.maths("MULTIPLY", soft, 0.5), stuff.maths("MULTIPLY", fibres, 0.8))
    middle = tuple((a * 1.2 + b * 0.8) / 2 for a, b in zip(dark, light))
    colour = stuff.ramp(grain, [(0.2, dark), (0.45, middle), (0.75, light)])
    tone = stuff.ramp(chance, [(0, (0.72, 0.7, 0.68)), (1, (1.08, 1.04, 1))])
    seam = stuff.maths("LESS_THAN", within, 0.0013 / board)
    colour = stuff.mix(seam, stuff.mix(1.0, colour, tone, "MULTIPLY"), (0.02, 0.012, 0.008))
    stuff.put(stuff.skin.inputs["Base Color"], colour)
    shine = stuff.node("MapRange", {"Value": stuff.noise(stuff.place(), 6, 5), "To Min": rough - 0.1, "To Max": rough + 0.16})
    stuff.put(stuff.skin.inputs["Roughness"], shine.outputs[0])
    return stuff.bump(stuff.maths("SUBTRACT", grain, stuff.maths("MULTIPLY", seam, 3)), 0.22, 0.0009)


def stone(light=(0.72, 0.71, 0.69), dark=(0.36, 0.35, 0.34), rough=0.25):
    """A kitchen's counter: flecks, and veins so faint that nobody counts them."""
    stuff = Stuff()
    at = stuff.place()
    flecks = stuff.ramp(stuff.noise(at, 800, 3), [(0.34, dark), (0.46, light), (0.7, light)])
    clouds = stuff.ramp(stuff.noise(at, 9, 8, 0.65, 0.8), [(0.3, (0.84, 0.84, 0.85)), (0.7, (1, 1, 1))])
    stuff.put(stuff.skin.inputs["Base Color"], stuff.mix(1.0, flecks, clouds, "MULTIPLY"))
    stuff.put(stuff.skin.inputs["Roughness"], rough)
    return stuff


def plaster(colour=(0.78, 0.76, 0.71), rough=0.9, coarse=1.0):
    stuff = Stuff(rough=rough)
    at = stuff.place()
    stains = stuff.ramp(stuff.noise(at, 3, 6), [(0.3, tuple(c * 0.9 for c in colour)), (0.7, colour)])
    stuff.put(stuff.skin.inputs["Base Color"], stains)
    return stuff.bump(stuff.noise(at, 130 / coarse, 5, 0.6), 0.35, 0.0016 * coarse)


def cloth(colour=(0.25, 0.27, 0.3), threads=900.0, rough=0.95):
    """Woven: light and dark threads over and under each other, and lint."""
    stuff = Stuff(rough=rough, Sheen=0.4)
    at = stuff.node("SeparateXYZ", {"Vector": stuff.place((threads, threads, threads))})
    wave = lambda axis: stuff.maths("SINE", at.outputs[axis])
    weave = stuff.maths("MULTIPLY", wave("X"), wave("Y"))
    lint = stuff.noise(stuff.place(), 210, 5, 0.7)
    shade = stuff.maths("ADD", stuff.maths("MULTIPLY", weave, 0.16), lint)
    dark, light = (tuple(c * k for c in colour) for k in (0.5, 1.55))
    stuff.put(stuff.skin.inputs["Base Color"], stuff.ramp(shade, [(0.25, dark), (0.75, light)]))
    return stuff.bump(shade, 0.6, 0.0012)


def metal(colour=(0.75, 0.74, 0.72), rough=0.28, brushed=False):
    stuff = Stuff(colour, rough, Metallic=1.0)
    if brushed:
        lines = stuff.noise(stuff.place((3, 900, 900)), 1, 4, 0.6)
        stuff.put(stuff.skin.inputs["Roughness"], stuff.node("MapRange", {"Value": lines, "To Min": rough, "To Max": rough + 0.25}).outputs[0])
        stuff.bump(lines, 0.08, 0.0003)
        return stuff
    scratches = stuff.noise(stuff.place((60, 600, 200)), 1, 5, 0.7)
    stuff.put(stuff.skin.inputs["Roughness"], stuff.node("MapRange", {"Value": scratches, "To Min": rough * 0.6, "To Max": rough * 1.8}).outputs[0])
    return stuff


def shape(points, faces, stuff, smooth=False, uvs=None):
    mesh = bpy.data.meshes.new("thing")
    mesh.from_pydata(points, [], faces)
    if uvs:
        layer = mesh.uv_layers.new()
        for loop in mesh.loops:
            layer.data[loop.index].uv = uvs[loop.vertex_index]
    if smooth:
        for face in mesh.polygons:
            face.use_smooth = True
    mesh.materials.append(stuff.made)
    thing = bpy.data.objects.new("thing", mesh)
    bpy.context.collection.objects.link(thing)
    return thing


def put(thing, at=(0, 0, 0), turn=0.0, lean=0.0, tilt=0.0):
    thing.location = at
    thing.rotation_euler = (math.radians(lean), math.radians(tilt), math.radians(turn))
    return thing


def soften(thing, by, steps=3):
    edge = thing.modifiers.new("edge", "BEVEL")
    edge.width, edge.segments = by, steps
    edge.limit_method = "ANGLE"
    for face in thing.data.polygons:
        face.use_smooth = True
    thing.data.use_auto_smooth = True
    thing.data.auto_smooth_angle = math.radians(50)
    return thing


def sheet(size, stuff, curl=0.0, waves=0.0, seed=1, fold=0.0, steps=48):
    """Paper that has been in a pocket: ends that lift, shallow waves, perhaps a fold across the middle."""
    width, height = size
    points, uvs, faces = [], [], []
    for row in range(steps + 1):
        for column in range(steps + 1):
            u, v = column / steps, row / steps
            ends = abs(2 * v - 1) ** 3 * (0.55 + 0.45 * u)
            rise = curl * ends + waves * (noise.noise(Vector((u * 2.2, v * 3.1, seed))) + 0.5)
            rise += fold * max(0, 1 - abs(v - 0.52) * 14)
            points.append(((u - 0.5) * width, (v - 0.5) * height * (1 - curl * 0.6), max(rise, 0) + 0.0004))
            uvs.append((u, v))
            if row and column:
                here = row * (steps + 1) + column
                faces.append((here - steps - 2, here - steps - 1, here, here - 1))
    return shape(points, faces, stuff, True, uvs)


def block(size, stuff, soft=0.0):
    x, y, z = (s / 2 for s in size)
    points = [(a * x, b * y, c * z + z) for c in (-1, 1) for b in (-1, 1) for a in (-1, 1)]
    faces = [(0, 2, 3, 1), (4, 5, 7, 6), (0, 1, 5, 4), (2, 6, 7, 3), (0, 4, 6, 2), (1, 3, 7, 5)]
    thing = shape(points, faces, stuff)
    return soften(thing, soft) if soft else thing


def face(size, stuff):
    """A flat picture that lies on its back; turned by 90 it stands and looks at -y."""
    x, y = (s / 2 for s in size)
    points = [(-x, -y, 0), (x, -y, 0), (x, y, 0), (-x, y, 0)]
    return shape(points, [(0, 1, 2, 3)], stuff, uvs=[(0, 0), (1, 0), (1, 1), (0, 1)])


def turned(profile, stuff, steps=72, around=1.0):
    """As on a lathe: (radius, height) from the bottom up. The picture on it goes once around."""
    points, uvs, faces = [], [], []
    tall = [0.0]
    for (r1, z1), (r2, z2) in zip(profile, profile[1:]):
        tall.append(tall[-1] + math.hypot(r2 - r1, z2 - z1))
    for ring, (radius, height) in enumerate(profile):
        for step in range(steps + 1):
            angle = math.tau * step / steps * around
            points.append((math.sin(angle) * radius, -math.cos(angle) * radius, height))
            uvs.append((step / steps, tall[ring] / (tall[-1] or 1)))
            if ring and step:
                here = ring * (steps + 1) + step
                faces.append((here - steps - 2, here - steps - 1, here, here - 1))
    thing = shape(points, faces, stuff, True, uvs)
    thing.data.use_auto_smooth = True
    thing.data.auto_smooth_angle = math.radians(40)
    return thing


def tube(path, radius, stuff, closed=False):
    curve = bpy.data.curves.new("tube", "CURVE")
    curve.dimensions = "3D"
    curve.bevel_depth = radius
    curve.bevel_resolution = 6
    line = curve.splines.new("BEZIER")
    line.bezier_points.add(len(path) - 1)
    for point, at in zip(line.bezier_points, path):
        point.co = at
        point.handle_left_type = point.handle_right_type = "AUTO"
    line.use_cyclic_u = closed
    curve.materials.append(stuff.made)
    curve.use_fill_caps = True
    thing = bpy.data.objects.new("tube", curve)
    bpy.context.collection.objects.link(thing)
    return thing


def disc(radius, stuff, steps=96):
    """A round picture that lies on its back."""
    ring = [(math.cos(a * math.tau / steps), math.sin(a * math.tau / steps)) for a in range(steps)]
    uvs = [(0.5 + x / 2, 0.5 + y / 2) for x, y in ring]
    return shape([(x * radius, y * radius, 0) for x, y in ring], [tuple(range(steps))], stuff, uvs=uvs)


def cord(at, turn, stuff, length=0.05):
    path = [(0, 0, 0.002), (length * 0.3, 0.008, 0.004), (length * 0.7, -0.004, 0.003), (length, 0.002, 0.003)]
    return put(tube(path, 0.0008, stuff), at, turn)


def table(stuff, size=3.0):
    return put(block((size, size, 0.04), stuff), (0, 0, -0.04))


def wall(stuff, at=0.0, size=(6, 4)):
    return put(face(size, stuff), (0, at, 1), lean=90)


def mug(at, colour=(0.8, 0.78, 0.72), coffee=True, turn=30.0):
    glaze = Stuff(colour, 0.12, Clearcoat=0.6)
    body = [(0, 0.001), (0.03, 0.0), (0.037, 0.003), (0.041, 0.012), (0.042, 0.09), (0.0405, 0.092), (0.039, 0.09), (0.038, 0.012), (0, 0.009)]
    put(turned(body, glaze), at)
    ear = tube([(0.040, 0, 0.078), (0.062, 0, 0.076), (0.068, 0, 0.05), (0.058, 0, 0.025), (0.040, 0, 0.021)], 0.0052, glaze)
    put(ear, at, turn)
    if coffee:
        put(turned([(0, 0), (0.0385, 0)], Stuff((0.028, 0.011, 0.004), 0.06)), (at[0], at[1], at[2] + 0.078))
        rim = Stuff((0.22, 0.10, 0.035), 0.2)
        put(turned([(0.035, 0), (0.0386, 0.0004)], rim), (at[0], at[1], at[2] + 0.0782))


def pen(at, turn=0.0, colour=(0.02, 0.05, 0.13), length=0.142):
    body = Stuff(colour, 0.22, Clearcoat=0.5)
    steel = metal(rough=0.2)
    for profile, stuff in (
        ([(0.0003, 0), (0.001, 0.004), (0.0034, 0.017)], steel),
        ([(0.0034, 0.017), (0.0046, 0.02), (0.0049, 0.06), (0.0047, length - 0.012)], body),
        ([(0.0047, length - 0.012), (0.0049, length - 0.011), (0.0045, length), (0, length + 0.001)], steel),
    ):
        put(turned(profile, stuff, 32), (at[0], at[1], at[2] + 0.005), turn, 90)
    clip = put(block((0.0026, 0.0012, 0.036), steel, 0.0004), (at[0], at[1], at[2] + 0.0112), turn, 90)
    along = Vector((0, -1, 0))
    along.rotate(clip.rotation_euler.to_matrix().__class__.Rotation(math.radians(turn), 3, "Z"))
    clip.location = Vector(clip.location) + along * (length - 0.05)


def key(at, turn=0.0, brass=False, seed=1):
    stuff = metal((0.72, 0.52, 0.24) if brass else (0.7, 0.69, 0.67), 0.26)
    chance = random.Random(seed)
    outline = []
    for step in range(25):
        angle = math.radians(28 + 304 * step / 24)
        outline.append((math.cos(angle) * 0.0118 * 1.08, math.sin(angle) * 0.0118))
    teeth = []
    x = 0.014
    while x < 0.036:
        teeth += [(x, -0.0038 + chance.random() * 0.0028), (x + 0.0018, -0.0038 + chance.random() * 0.0028)]
        x += 0.0036
    shaft = [(0.0118, -0.0040), *teeth, (0.0395, -0.001), (0.0405, 0.001), (0.0385, 0.0040), (0.0118, 0.0040)]
    ring = outline + shaft
    count = len(ring)
    thick = 0.0021
    points = [(a, b, 0) for a, b in ring] + [(a, b, thick) for a, b in ring]
    sides = [(n, (n + 1) % count, (n + 1) % count + count, n + count) for n in range(count)]
    made = shape(points, [tuple(reversed(range(count))), tuple(range(count, 2 * count)), *sides], stuff)
    hole = turned([(0, -0.01), (0.0032, -0.01), (0.0032, 0.01), (0, 0.01)], stuff, 24)
    hole.parent = made
    hole.location = (-0.0072, 0, 0)
    hole.hide_render = True
    cut = made.modifiers.new("hole", "BOOLEAN")
    cut.object = hole
    soften(made, 0.0003, 2)
    return put(made, at, turn)


def coin(at, colour=(0.72, 0.55, 0.3), radius=0.0115):
    stuff = metal(colour, 0.3)
    stuff.bump(stuff.noise(stuff.place(), 420, 2), 0.5, 0.0006)
    rim = [(0, 0), (radius, 0), (radius, 0.0019), (radius - 0.001, 0.0021), (radius - 0.0016, 0.0017), (0, 0.0018)]
    return put(turned(rim, stuff), at)
