"""Light, camera and film of the photos."""
import math

import bpy
from mathutils import Vector


def empty():
    bpy.ops.wm.read_factory_settings(use_empty=True)
    scene = bpy.context.scene
    scene.render.engine = "CYCLES"
    scene.render.threads_mode = "FIXED"
    scene.render.threads = 4
    scene.render.resolution_x, scene.render.resolution_y = 960, 720
    scene.view_settings.view_transform = "Filmic"
    scene.view_settings.look = "Medium High Contrast"
    cycles = scene.cycles
    cycles.use_denoising = False
    cycles.use_adaptive_sampling = True
    cycles.adaptive_threshold = 0.02
    cycles.max_bounces = 6
    cycles.diffuse_bounces = 3
    cycles.caustics_reflective = cycles.caustics_refractive = False
    cycles.sample_clamp_indirect = 3
    cycles.blur_glossy = 1


def take(path, scale, samples):
    scene = bpy.context.scene
    # The light of one frame is kept for the next.
    scene.render.use_persistent_data = True
    develop(scene, scale / 100)
    scene.render.resolution_percentage = scale
    scene.cycles.samples = samples
    scene.render.image_settings.file_format = "PNG"
    scene.render.filepath = path
    bpy.ops.render.render(write_still=True)


def develop(scene, scale):
    """Few samples leave noise in the light, none in what things look like: so only the light is smoothed."""
    bpy.context.view_layer.cycles.denoising_store_passes = True
    scene.use_nodes = True
    tree = scene.node_tree
    tree.nodes.clear()

    def node(kind, *takes, **settings):
        made = tree.nodes.new("CompositorNode" + kind)
        for name, value in settings.items():
            setattr(made, name, value)
        for socket, value in zip(made.inputs, takes):
            if isinstance(value, bpy.types.NodeSocket):
                tree.links.new(value, socket)
            elif value is not None:
                socket.default_value = value
        return made.outputs[0] if made.outputs else None

    layers = tree.nodes.new("CompositorNodeRLayers").outputs
    looks = node("MixRGB", 1, layers["Denoising Albedo"], (0.03, 0.03, 0.03, 0), blend_type="ADD")
    light = node("MixRGB", 1, layers["Image"], looks, blend_type="DIVIDE")
    guide = node("MixRGB", 1, layers["Denoising Normal"], looks, blend_type="ADD")
    reach = max(2, round(5 * scale))
    once = node("Bilateralblur", light, guide, iterations=1, sigma_color=0.25, sigma_space=reach)
    # Now that it is calmer, the edges of shadows guide, too.
    twice = node("Bilateralblur", once, node("MixRGB", 1, guide, once, blend_type="ADD"), iterations=2, sigma_color=0.3, sigma_space=reach)
    node("Composite", node("MixRGB", 1, twice, looks, blend_type="MULTIPLY"))


def upright():
    scene = bpy.context.scene
    scene.render.resolution_x, scene.render.resolution_y = 720, 960


def camera(at, to, lens=28, fstop=4.0, roll=0.0, focus=None):
    """A phone held by hand: a wide lens, near the thing, never quite straight."""
    data = bpy.data.cameras.new("phone")
    data.lens = lens
    data.dof.use_dof = fstop > 0
    data.dof.aperture_fstop = fstop or 8
    data.dof.focus_distance = (Vector(focus or to) - Vector(at)).length
    data.clip_start = 0.005
    data.clip_end = 100_000
    thing = bpy.data.objects.new("phone", data)
    thing.location = at
    turn = (Vector(to) - Vector(at)).to_track_quat("-Z", "Y").to_matrix().to_4x4()
    from mathutils import Matrix

    thing.rotation_euler = (turn @ Matrix.Rotation(math.radians(roll), 4, "Z")).to_euler()
    bpy.context.collection.objects.link(thing)
    bpy.context.scene.camera = thing
    return thing


def lamp(at, to, size, watts, colour=(1, 1, 1), shape="RECTANGLE"):
    data = bpy.data.lights.new("lamp", "AREA")
    data.shape = shape
    data.size, data.size_y = size
    data.energy = watts
    data.color = colour
    thing = bpy.data.objects.new("lamp", data)
    thing.location = at
    thing.rotation_euler = (Vector(to) - Vector(at)).to_track_quat("-Z", "Y").to_euler()
    bpy.context.collection.objects.link(thing)
    return thing


def room(brightness=0.35, colour=(0.95, 0.9, 0.82), window=None):
    """What isn't in the picture, as it is mirrored by what is: walls, a darker floor, and a window."""
    world = bpy.data.worlds.new("room")
    bpy.context.scene.world = world
    world.use_nodes = True
    tree = world.node_tree
    ground = tree.nodes["Background"]
    place = tree.nodes.new("ShaderNodeTexCoord")
    split = tree.nodes.new("ShaderNodeSeparateXYZ")
    ramp = tree.nodes.new("ShaderNodeValToRGB")
    tree.links.new(place.outputs["Generated"], split.inputs[0])
    up = tree.nodes.new("ShaderNodeMapRange")
    up.inputs["From Min"].default_value = -1
    tree.links.new(split.outputs["Z"], up.inputs["Value"])
    tree.links.new(up.outputs[0], ramp.inputs[0])
    low, high = ramp.color_ramp.elements
    low.color = (colour[0] * 0.25, colour[1] * 0.2, colour[2] * 0.17, 1)
    high.color = (*colour, 1)
    low.position, high.position = 0.35, 0.75
    tree.links.new(ramp.outputs[0], ground.inputs["Color"])
    ground.inputs["Strength"].default_value = brightness


def daylight(side=-1, strength=1.0, sunny=True, behind=False):
    """A window to the left (-1) or right: beyond the table, or behind whoever takes the photo."""
    deep = -1.1 if behind else 0.9
    lamp((side * 1.5, deep, 1.25), (0, 0, 0), (1.1, 1.4), 42 * strength, (0.93, 0.97, 1))
    if sunny:
        sun = bpy.data.lights.new("sun", "SUN")
        sun.energy = 2.2 * strength
        sun.angle = math.radians(1.6)
        sun.color = (1, 0.9, 0.76)
        thing = bpy.data.objects.new("sun", sun)
        thing.rotation_euler = Vector((-side * 1.5, -deep, -1.25)).to_track_quat("-Z", "Y").to_euler()
        bpy.context.collection.objects.link(thing)
