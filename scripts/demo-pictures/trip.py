"""The trip: hills and water that nobody has been to, under a real sky."""
import math
import random

import bpy
from mathutils import Vector, noise

from studio import camera
from things import Stuff, shape


def sky(height, turn, haze=1.0, strength=0.2, sun=True):
    world = bpy.data.worlds.new("sky")
    bpy.context.scene.world = world
    world.use_nodes = True
    tree = world.node_tree
    air = tree.nodes.new("ShaderNodeTexSky")
    air.sky_type = "NISHITA"
    air.sun_elevation, air.sun_rotation = math.radians(height), math.radians(turn)
    air.dust_density, air.ozone_density = haze, 1.4
    air.sun_disc = sun
    air.sun_size = math.radians(0.9)
    air.sun_intensity = 0.5
    # Clouds: thin sheets, drawn out by the wind, denser towards the horizon.
    place = tree.nodes.new("ShaderNodeTexCoord")
    split = tree.nodes.new("ShaderNodeSeparateXYZ")
    tree.links.new(place.outputs["Generated"], split.inputs[0])
    high = tree.nodes.new("ShaderNodeMath")
    high.operation = "MAXIMUM"
    high.inputs[1].default_value = 0.03
    tree.links.new(split.outputs["Z"], high.inputs[0])
    flat = []
    for axis in ("X", "Y"):
        part = tree.nodes.new("ShaderNodeMath")
        part.operation = "DIVIDE"
        tree.links.new(split.outputs[axis], part.inputs[0])
        tree.links.new(high.outputs[0], part.inputs[1])
        flat.append(part.outputs[0])
    at = tree.nodes.new("ShaderNodeCombineXYZ")
    tree.links.new(flat[0], at.inputs[0])
    tree.links.new(flat[1], at.inputs[1])
    wind = tree.nodes.new("ShaderNodeMapping")
    wind.inputs["Scale"].default_value = (0.34, 0.95, 1)
    wind.inputs["Rotation"].default_value = (0, 0, 0.5 + turn)
    tree.links.new(at.outputs[0], wind.inputs["Vector"])
    fleece = tree.nodes.new("ShaderNodeTexNoise")
    fleece.inputs["Scale"].default_value = 0.8
    fleece.inputs["Detail"].default_value = 12
    fleece.inputs["Roughness"].default_value = 0.62
    fleece.inputs["Distortion"].default_value = 0.35
    tree.links.new(wind.outputs[0], fleece.inputs["Vector"])
    cover = tree.nodes.new("ShaderNodeMapRange")
    cover.inputs["From Min"].default_value, cover.inputs["From Max"].default_value = 0.43, 0.72
    cover.inputs["To Max"].default_value = 0.85
    tree.links.new(fleece.outputs["Fac"], cover.inputs["Value"])
    white = tree.nodes.new("ShaderNodeMixRGB")
    glow = tree.nodes.new("ShaderNodeMixRGB")
    glow.blend_type = "ADD"
    glow.inputs["Fac"].default_value = 1
    grey = 1.5 if height > 8 else 0.42
    glow.inputs["Color2"].default_value = (grey, grey * (0.98 if height > 8 else 0.62), grey * (1 if height > 8 else 0.42), 1)
    tree.links.new(air.outputs[0], glow.inputs["Color1"])
    tree.links.new(cover.outputs[0], white.inputs["Fac"])
    tree.links.new(air.outputs[0], white.inputs["Color1"])
    tree.links.new(glow.outputs[0], white.inputs["Color2"])
    ground = tree.nodes["Background"]
    ground.inputs["Strength"].default_value = strength
    tree.links.new(white.outputs[0], ground.inputs["Color"])


def ridges(x, y, seed, octaves=9):
    """Sharp above, softer below, as water has cut it."""
    total, size, weight, at = 0.0, 1.0, 1.0, Vector((x, y, seed))
    for _ in range(octaves):
        # A little round, or needles would stand where two ridges cross.
        fold = (1 - math.hypot(noise.noise(at), 0.07) * 1.9) ** 2
        total += fold * size * weight
        weight = min(1, max(0, fold * 1.5))
        at = at * 2.07 + Vector((3.1, 1.7, 0))
        size *= 0.47
    return total


def ground(height, width, near, far, steps, stuff):
    """A fan that begins at the camera: rows lie closer where they are looked at from nearby."""
    points, faces = [], []
    for row in range(steps + 1):
        y = near * (far / near) ** (row / steps)
        for column in range(steps + 1):
            x = (column / steps - 0.5) * (width * y + near * 2)
            points.append((x, y, height(x, y)))
            if row and column:
                here = row * (steps + 1) + column
                faces.append((here - steps - 2, here - steps - 1, here, here - 1))
    return shape(points, faces, stuff, True)


def air(stuff, thick=11000.0, colour=(0.42, 0.53, 0.68)):
    """What is far away takes on the colour of the sky."""
    way = stuff.node("CameraData").outputs["View Distance"]
    share = stuff.maths("SUBTRACT", 1, stuff.maths("POWER", math.e, stuff.maths("MULTIPLY", way, -1 / thick)))
    haze = stuff.node("Emission", {"Color": colour, "Strength": 0.42 * bpy.context.scene.world.node_tree.nodes["Background"].inputs["Strength"].default_value / 0.2})
    both = stuff.node("MixShader", {"Fac": share})
    stuff.put(both.inputs[1], stuff.skin.outputs[0])
    stuff.put(both.inputs[2], haze.outputs[0])
    stuff.put(stuff.tree.nodes["Material Output"].inputs["Surface"], both.outputs[0])
    return stuff


def mountain(snow=420.0, grass=(0.075, 0.07, 0.028), rock=(0.1, 0.09, 0.082), **haze):
    stuff = Stuff(rough=0.95, Specular=0.15)
    shape_of = stuff.node("NewGeometry")
    up = stuff.node("SeparateXYZ", {"Vector": shape_of.outputs["Normal"]}).outputs["Z"]
    high = stuff.node("SeparateXYZ", {"Vector": shape_of.outputs["Position"]}).outputs["Z"]
    at = stuff.place()
    rough = stuff.noise(at, 0.011, 12, 0.7)
    fine = stuff.noise(at, 0.09, 10, 0.75)
    stone = stuff.ramp(fine, [(0.3, tuple(c * 0.45 for c in rock)), (0.7, tuple(c * 1.6 for c in rock))])
    meadow = stuff.ramp(fine, [(0.3, tuple(c * 0.6 for c in grass)), (0.7, tuple(c * 1.5 for c in grass))])
    flat = stuff.ramp(stuff.maths("ADD", up, stuff.maths("MULTIPLY", rough, 0.35)), [(0.86, (0, 0, 0)), (1.0, (1, 1, 1))])
    colour = stuff.mix(flat, stone, meadow)
    line = stuff.maths("DIVIDE", stuff.maths("SUBTRACT", high, snow), 260)
    lies = stuff.maths("ADD", stuff.maths("ADD", line, stuff.maths("MULTIPLY", up, 1.5)), stuff.maths("MULTIPLY", rough, 1.6))
    white = stuff.ramp(stuff.maths("MULTIPLY", lies, 0.5), [(0.86, (0, 0, 0)), (0.97, (1, 1, 1))])
    stuff.put(stuff.skin.inputs["Base Color"], stuff.mix(white, colour, (0.78, 0.82, 0.88)))
    stuff.bump(stuff.maths("ADD", fine, stuff.noise(at, 0.5, 8, 0.7)), 0.7, 6)
    return air(stuff, **haze)


def water(calm=1.0, deep=(0.006, 0.022, 0.03), thick=18_000.0):
    stuff = Stuff(deep, 0.06, Specular=0.5, IOR=1.33)
    at = stuff.place((1, 0.55, 1))
    swell = stuff.noise(at, 0.06, 3, 0.5)
    waves = stuff.noise(at, 0.7, 7, 0.62, 0.3)
    gusts = stuff.node("MapRange", {"Value": stuff.noise(stuff.place((0.4, 1, 1)), 0.004, 4), "From Min": 0.35, "From Max": 0.65, "To Min": 0.35}).outputs[0]
    stuff.bump(stuff.maths("MULTIPLY", stuff.maths("ADD", stuff.maths("MULTIPLY", swell, 1.6), waves), gusts), 0.42 / calm, 1.1)
    for node in stuff.tree.nodes:
        if node.type == "TEX_NOISE":
            node.noise_dimensions = "4D"
    return air(stuff, thick)


def sea(stuff, size=60_000):
    shape([(-size, -200, 0), (size, -200, 0), (size, size, 0), (-size, size, 0)], [(0, 1, 2, 3)], stuff)


def stones(places, stuff):
    """Each of its own shape; half of it lies in the sand."""
    for seed, (x, y, z, size) in enumerate(places):
        points, faces = [], []
        for ring in range(17):
            for step in range(25):
                a, b = math.pi * ring / 16, math.tau * step / 24
                way = Vector((math.sin(a) * math.cos(b), math.sin(a) * math.sin(b), math.cos(a) * 0.62))
                bulge = 1 + 0.55 * noise.noise(way * 1.3 + Vector((seed * 7, 0, 0))) + 0.14 * noise.noise(way * 5)
                points.append(Vector((x, y, z)) + way * size * bulge)
                if ring and step:
                    here = ring * 25 + step
                    faces.append((here - 26, here - 1, here, here - 25))
        shape(points, faces, stuff, True)


def fjord():
    sky(24, 128, 0.9)

    def height(x, y):
        sides = min(1, max(0, (abs(x - 260 * math.sin(y / 1500)) - 240 - y * 0.03) / 900))
        end = min(1, max(0, (y - 5200) / 2600))
        rise = max(sides, end)
        return -25 + rise**0.8 * 620 * ridges(x / 1700, y / 1700, 4.2)

    ground(height, 2.6, 120, 14_000, 520, mountain(330))
    sea(water(1.3))
    camera((0, 0, 16), (60, 900, 70), 28, 0, -0.6)


def beach():
    sky(21, 118, 0.8)
    sand = Stuff(rough=0.75, Specular=0.35)
    at = sand.place()
    high = sand.node("SeparateXYZ", {"Vector": sand.node("NewGeometry").outputs["Position"]}).outputs["Z"]
    dry = sand.ramp(sand.noise(at, 0.35, 12, 0.7), [(0.3, (0.25, 0.21, 0.155)), (0.7, (0.36, 0.31, 0.24))])
    wet = sand.ramp(sand.maths("ADD", sand.maths("MULTIPLY", high, 0.8), sand.maths("MULTIPLY", sand.noise(at, 0.12, 5), 0.3)), [(0.36, (0.42, 0.4, 0.39)), (0.52, (1, 1, 1))])
    sand.put(sand.skin.inputs["Base Color"], sand.mix(1.0, dry, wet, "MULTIPLY"))
    sand.put(sand.skin.inputs["Roughness"], sand.node("MapRange", {"Value": high, "From Min": 0.18, "From Max": 0.42, "To Min": 0.1, "To Max": 0.85}).outputs[0])
    sand.bump(sand.maths("ADD", sand.noise(at, 1.3, 8, 0.7), sand.noise(sand.place((1, 5, 1)), 0.8, 4)), 0.5, 0.16)

    def shore(x, y):
        edge = 26 + 9 * math.sin(x / 34) - x * 0.45
        return (edge - y) * 0.035 + 0.25 * noise.noise(Vector((x / 14, y / 14, 2)))

    ground(shore, 3, 2, 240, 300, sand)

    rock = Stuff(rough=0.7)
    rock.put(rock.skin.inputs["Base Color"], rock.ramp(rock.noise(rock.place(), 3, 9, 0.7), [(0.3, (0.035, 0.033, 0.03)), (0.7, (0.15, 0.14, 0.125))]))
    rock.bump(rock.noise(rock.place(), 9, 8, 0.7), 0.6, 0.05)
    chance = random.Random(5)
    large = [(-17, 27, 1.5), (-14.5, 29, 0.9), (-20, 31, 2.1), (-12, 25.5, 0.5), (-16, 23, 0.6), (-10.5, 28, 0.35)]
    small = [(chance.gauss(-10, 7), chance.uniform(12, 30), chance.random() ** 3 * 0.22 + 0.025) for _ in range(130)]
    stones([(x, y, shore(x, y) + size * 0.1, size) for x, y, size in large + small], rock)

    def hills(x, y):
        rise = min(1, max(0, (x + y * 0.16 + 120) / 1100))
        return -30 + rise * 470 * ridges(x / 1300, y / 1300, 9.1) * min(1, max(0, (y - 700) / 900))

    ground(hills, 2.8, 500, 9_000, 420, mountain(300, thick=14_000))
    foam = Stuff((0.012, 0.07, 0.085), 0.05, IOR=1.33)
    place = foam.place((1, 0.6, 1))
    foam.bump(foam.maths("ADD", foam.noise(place, 0.16, 4, 0.5), foam.maths("MULTIPLY", foam.noise(place, 1.6, 7, 0.65, 0.4), 0.5)), 0.5, 0.6)
    where = foam.node("SeparateXYZ", {"Vector": foam.node("NewGeometry").outputs["Position"]})
    edge = foam.maths("ADD", foam.maths("SUBTRACT", 26, foam.maths("MULTIPLY", where.outputs["X"], 0.45)), foam.maths("MULTIPLY", foam.maths("SINE", foam.maths("DIVIDE", where.outputs["X"], 34)), 9))
    off = foam.maths("SUBTRACT", where.outputs["Y"], edge)
    lace = foam.noise(foam.place(), 0.9, 9, 0.7, 1.2)
    rows = foam.maths("SINE", foam.maths("ADD", foam.maths("MULTIPLY", off, 0.55), foam.maths("MULTIPLY", foam.noise(foam.place(), 0.06, 3), 9)))
    fades = foam.node("MapRange", {"Value": off, "From Min": 0, "From Max": 26, "To Min": 0.42, "To Max": 0.0}).outputs[0]
    white = foam.ramp(foam.maths("ADD", foam.maths("MULTIPLY", rows, 0.16), foam.maths("ADD", lace, fades)), [(0.74, (0, 0, 0)), (0.86, (1, 1, 1))])
    near = foam.node("MapRange", {"Value": off, "From Min": -2, "From Max": 55}).outputs[0]
    tint = foam.ramp(near, [(0, (0.2, 0.32, 0.3)), (0.35, (0.04, 0.17, 0.18)), (1, (0.01, 0.06, 0.085))])
    foam.put(foam.skin.inputs["Base Color"], foam.mix(white, tint, (0.85, 0.88, 0.88)))
    foam.put(foam.skin.inputs["Roughness"], foam.maths("ADD", foam.maths("MULTIPLY", white, 0.6), 0.05))
    air(foam, 18_000)
    sea(foam)
    camera((-6, 9, 2.3), (2, 60, 4.5), 27, 0, 0.7)


def snowy():
    sky(17, 62, 0.7, 0.17)

    def height(x, y):
        shore = math.hypot(x + 60, (y - 620) * 0.8) - 560 + 160 * noise.noise(Vector((x / 300, y / 300, 3)))
        rise = min(1, max(0, shore / 1900))
        hills = 560 * ridges(x / 1250, y / 1250, 31.7) * rise
        return -9 + min(40, max(0, shore * 0.1)) + hills + 5 * noise.noise(Vector((x / 60, y / 60, 1)))

    ground(height, 2.6, 60, 9_000, 560, mountain(230, grass=(0.09, 0.065, 0.035)))
    sea(water(3.2, (0.008, 0.02, 0.028)))
    camera((0, 130, 14), (-30, 1000, 120), 28, 0, 0.5)


def evening():
    sky(3.4, 8, 0.9, 0.3)

    def height(x, y):
        side = max(min(1, max(0, (x - 180 - y * 0.02) / 900)), min(1, max(0, (-x - 700 - y * 0.1) / 900)))
        isles = max(0, noise.noise(Vector((x / 700, y / 700, 5))) - 0.28) * 2.4
        return -22 + max(side * 560, isles * 260) * ridges(x / 1400, y / 1400, 21.5)

    ground(height, 2.6, 90, 14_000, 460, mountain(600, thick=6000, colour=(0.5, 0.3, 0.22)))
    sea(water(1.1, (0.01, 0.014, 0.02), thick=16_000))
    camera((0, 0, 7), (30, 900, 52), 28, 0, 0.4)


FILM_FRAMES = 192


def film():
    """A drone's slow way up the fjord, a little above the water."""
    fjord()
    scene = bpy.context.scene
    scene.render.resolution_x, scene.render.resolution_y = 960, 540
    fly(0)


def fly(frame):
    way = frame / (FILM_FRAMES - 1)
    eye = bpy.context.scene.camera
    eye.location = (-30 + 90 * way, 380 * way, 12 + 20 * way * way)
    to = Vector((150 - 170 * way, 2400, 210))
    eye.rotation_euler = (to - eye.location).to_track_quat("-Z", "Y").to_euler()
    # The waves go on.
    for material in bpy.data.materials:
        for node in material.node_tree.nodes:
            if node.type == "TEX_NOISE" and node.noise_dimensions == "4D":
                node.inputs["W"].default_value = frame * 0.011


SCENES = {"m-trip-05": fjord, "m-trip-09": beach, "m-trip-12": snowy, "m-trip-13": evening, "film": film}
