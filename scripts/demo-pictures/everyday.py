"""Everyday things as people photograph them, to remember what stands on them."""
import math
import random

import bpy
from mathutils import Vector

from studio import camera, daylight, lamp, room, upright
from things import *  # noqa: F403

PALE = ((0.34, 0.23, 0.13), (0.66, 0.5, 0.33))
BLACK = (0.012, 0.012, 0.014)


def till_receipt():
    upright()
    room()
    daylight()
    table(wood())
    put(sheet((0.08, 0.142), printed("till-receipt", 0.5), curl=0.012, waves=0.0022, seed=3, fold=0.0014), (0, 0, 0), 6)
    key((0.062, 0.045, 0), 74, seed=4)
    key((0.066, 0.052, 0.0022), 112, True, 9)
    ring((0.056, 0.062, 0.003), 0.012)
    coin((-0.062, -0.048, 0))
    coin((-0.071, -0.026, 0), (0.55, 0.3, 0.19), 0.0094)
    mug((-0.098, 0.1, 0))
    camera((0.018, -0.075, 0.205), (0.002, 0.004, 0), 27, 5.6, 3)


def ring(at, radius):
    path = [
        (math.sin(a / 8 * math.tau) * radius, math.cos(a / 8 * math.tau) * radius, 0.001 * (a % 2)) for a in range(8)
    ]
    return put(tube(path, 0.0007, metal(), True), at)


def whiteboard():
    room(0.3, (0.95, 0.95, 0.92))
    lamp((-1.4, -1.6, 2.9), (0, 0, 1), (0.3, 2.4), 60, (1, 0.97, 0.9))
    lamp((1.6, -1.8, 2.9), (0, 0, 1), (0.3, 2.4), 60, (1, 0.97, 0.9))
    lamp((-3.2, -2.2, 1.5), (0, 0, 1), (1.2, 1.6), 60, (0.85, 0.93, 1))
    wall(plaster((0.72, 0.73, 0.7), coarse=2))
    board = printed("whiteboard", 0.22, 0)
    put(face((1.5, 1.0), board), (0, -0.02, 1.35), lean=90)
    alloy = metal((0.7, 0.71, 0.72), 0.35, True)
    for at, size in (
        ((0, -0.02, 1.85), (1.55, 0.03, 0.028)),
        ((0, -0.02, 0.825), (1.55, 0.03, 0.028)),
        ((-0.762, -0.02, 0.84), (0.028, 0.03, 1.02)),
        ((0.762, -0.02, 0.84), (0.028, 0.03, 1.02)),
        ((0, -0.055, 0.815), (0.6, 0.07, 0.008)),
    ):
        put(block(size, alloy, 0.003), at)
    for n, colour in enumerate(((0.02, 0.06, 0.3), (0.45, 0.02, 0.03), (0.02, 0.2, 0.06))):
        marker((-0.2 + n * 0.17, -0.06 - n * 0.006, 0.832), colour, 88 + n * 5)
    put(block((0.11, 0.05, 0.03), Stuff((0.04, 0.05, 0.07), 0.8), 0.006), (0.23, -0.058, 0.823), 4)
    for at, colour in (((0.62, 1.72), (0.6, 0.05, 0.04)), ((0.55, 1.7), BLACK), ((0.66, 1.64), (0.05, 0.15, 0.5))):
        put(turned([(0, 0), (0.016, 0), (0.016, 0.006), (0.013, 0.008), (0, 0.008)], Stuff(colour, 0.3)), (at[0], -0.022, at[1]), lean=90)
    camera((-0.34, -1.3, 1.42), (0.02, 0, 1.33), 27, 0, -1.4)


def marker(at, colour, turn):
    put(turned([(0, 0), (0.009, 0.001), (0.009, 0.095)], Stuff((0.8, 0.8, 0.78), 0.3), 32), at, turn, 90)
    cap = put(turned([(0.0094, 0.09), (0.0094, 0.13), (0.006, 0.134), (0, 0.134)], Stuff(colour, 0.25), 32), at, turn, 90)
    return cap


def meter():
    upright()
    room(0.12)
    lamp((0.1, -0.55, 0.42), (0, 0, 0.1), (0.03, 0.03), 3.2, (1, 0.97, 0.92))
    lamp((-0.9, -0.8, 1.2), (0, 0, 0.1), (0.5, 0.5), 6, (1, 0.9, 0.75))
    wall(wood((0.3, 0.22, 0.13), (0.52, 0.4, 0.26), 0.4, 0.7))
    shell = Stuff((0.035, 0.036, 0.04), 0.42)
    put(block((0.18, 0.07, 0.27), shell, 0.012), (0, -0.037, -0.03))
    put(block((0.155, 0.012, 0.155), Stuff((0.45, 0.45, 0.43), 0.5), 0.004), (0, -0.074, 0.067))
    put(face((0.14, 0.14), printed("meter-face", 0.35, 0)), (0, -0.0806, 0.145), lean=90)
    put(block((0.16, 0.02, 0.06), Stuff((0.06, 0.06, 0.065), 0.5), 0.006), (0, -0.07, -0.016))
    for x in (-0.062, 0.062):
        put(turned([(0, 0), (0.007, 0), (0.007, 0.002), (0.005, 0.0035), (0, 0.003)], metal(), 32), (x, -0.081, 0.014), lean=90)
    for n, colour in enumerate(((0.16, 0.07, 0.03), BLACK, (0.22, 0.22, 0.23), (0.02, 0.07, 0.32))):
        x = -0.054 + n * 0.036
        tube([(x, -0.045, -0.02), (x + 0.004, -0.05, -0.1), (x * 1.5, -0.03, -0.22), (x * 1.3, -0.01, -0.4)], 0.0062, Stuff(colour, 0.45))
    tube([(-0.055, -0.083, 0.01), (-0.07, -0.09, -0.012), (-0.058, -0.09, -0.03)], 0.0006, metal((0.7, 0.5, 0.3)))
    put(disc(0.008, Stuff((0.5, 0.12, 0.05), 0.5)), (-0.058, -0.092, -0.034), lean=80)
    camera((0.035, -0.34, 0.15), (0.0, -0.06, 0.108), 27, 5.6, -2)


def parking_ticket():
    room(1.1, (0.75, 0.85, 1))
    daylight(1, 0.9)
    hide = Stuff((0.022, 0.023, 0.026), 0.55)
    hide.bump(hide.noise(hide.place(), 420, 2), 0.5, 0.0008)
    put(block((1.6, 0.5, 0.08), hide, 0.03), (0, 0.05, -0.08))
    put(block((0.7, 0.3, 0.1), hide, 0.045), (-0.2, 0.44, -0.1))
    for n in range(7):
        put(block((0.24, 0.006, 0.014), Stuff((0.01, 0.01, 0.012), 0.35), 0.002), (0.2, 0.16 + n * 0.014, -0.004), lean=20)
    put(sheet((0.07, 0.1), printed("parking-ticket", 0.5), curl=0.006, waves=0.002, seed=8), (-0.02, -0.02, 0.001), -9)
    rim = [(math.sin(a / 12 * math.tau) * 0.18, math.cos(a / 12 * math.tau) * 0.18, 0) for a in range(12)]
    put(tube(rim, 0.016, hide, True), (-0.22, 0.62, 0.02), lean=58)
    # The windscreen, in which the sky stands.
    glass = Stuff()
    clear, shine = glass.node("BsdfTransparent"), glass.node("BsdfGlossy", {"Roughness": 0.0})
    both = glass.node("MixShader", {"Fac": 0.07})
    glass.put(both.inputs[1], clear.outputs[0])
    glass.put(both.inputs[2], shine.outputs[0])
    glass.put(glass.tree.nodes["Material Output"].inputs["Surface"], both.outputs[0])
    put(face((4, 3), glass), (0, 0.2, 0.11), lean=12)
    camera((0.02, -0.12, 0.15), (-0.015, 0.002, 0), 28, 5.6, 4)


def medicine():
    room(0.6, (0.95, 0.97, 1))
    daylight(-1, 0.8, sunny=False, behind=True)
    lamp((0.2, -0.4, 1.3), (0, 0, 0.05), (0.5, 0.1), 7, (1, 0.95, 0.87))
    tiles = Stuff(rough=0.12, Clearcoat=0.5)
    bricks = tiles.node(
        "TexBrick",
        {"Vector": tiles.place((6.6, 6.6, 6.6), "Object"), "Color1": (0.72, 0.76, 0.76, 1), "Color2": (0.76, 0.79, 0.79, 1),
         "Mortar": (0.42, 0.42, 0.4, 1), "Scale": 1.0, "Mortar Size": 0.012, "Brick Width": 1.0, "Row Height": 1.0},
        offset=0.0,
    )
    tiles.put(tiles.skin.inputs["Base Color"], bricks.outputs["Color"])
    tiles.bump(tiles.maths("SUBTRACT", 1, bricks.outputs["Fac"]), 0.5, 0.002)
    wall(tiles, 0.11)
    table(wood(*PALE, 0.2), 1.0).location.y = -0.4
    put(block((0.12, 0.022, 0.05), Stuff((0.78, 0.86, 0.84), 0.4), 0.0006), (0, 0, 0), 9)
    front = put(face((0.1195, 0.0495), printed("medicine-front", 0.35, 0.05)), (0, 0, 0.025), 9, 90)
    front.location = (0.0113 * math.sin(math.radians(9)), -0.0113 * math.cos(math.radians(9)), 0.025)
    put(face((0.1195, 0.0218), printed("medicine-top", 0.35, 0.05)), (0, 0, 0.0502), 9)
    foil = metal((0.8, 0.8, 0.82), 0.3)
    put(block((0.1, 0.042, 0.0006), foil, 0.0002), (0.035, -0.062, 0), -14)
    for n in range(10):
        x, y = (n % 5 - 2) * 0.018, (n // 5 - 0.5) * 0.019
        a = math.radians(-14)
        place = (0.035 + x * math.cos(a) - y * math.sin(a), -0.062 + x * math.sin(a) + y * math.cos(a), 0.0006)
        dome = [(0.0062, 0), (0.0058, 0.002), (0.004, 0.0038), (0, 0.0042)]
        put(turned(dome, Stuff((0.85, 0.86, 0.86), 0.08, Clearcoat=1.0) if n not in (0, 1, 5) else foil, 32), place)
    put(turned([(0, 0), (0.032, 0), (0.035, 0.1), (0.033, 0.1), (0.03, 0.006), (0, 0.006)], Stuff((0.35, 0.5, 0.52), 0.15)), (-0.1, 0.055, 0))
    for lean, colour in ((12, (0.05, 0.3, 0.5)), (-14, (0.7, 0.25, 0.1))):
        put(block((0.009, 0.006, 0.18), Stuff(colour, 0.3), 0.0025), (-0.1, 0.055, 0.008), 20, lean, lean)
    camera((-0.025, -0.19, 0.105), (0.006, 0, 0.018), 28, 3.5, 1.5)


def wifi_card():
    room(0.5)
    daylight(1, 1.0, behind=True)
    table(stone())
    wall(plaster((0.62, 0.68, 0.66)), 0.42)
    card = put(face((0.15, 0.1), printed("wifi-card", 0.55, 0.1)), (0, 0, 0.064), -7, 78)
    back = put(block((0.15, 0.0008, 0.1), Stuff((0.8, 0.78, 0.72), 0.7)), (0, 0.0011, 0.0152), -7, -12)
    back.parent = None
    put(block((0.1, 0.036, 0.02), wood(*PALE, 0.3), 0.002), (0, -0.004, 0), -7)
    pilea((0.17, 0.2, 0), 0.9, 24, 5)
    mug((-0.17, 0.12, 0), (0.16, 0.27, 0.31), True, 150)
    camera((-0.03, -0.24, 0.13), (0.0, 0, 0.062), 28, 2.8, -1.5, (0, -0.01, 0.07))


def train_ticket():
    room(0.7, (0.85, 0.92, 1))
    daylight(1, 1.2)
    tray = Stuff((0.36, 0.37, 0.38), 0.4)
    tray.bump(tray.noise(tray.place(), 700, 2), 0.3, 0.0003)
    table(tray)
    put(sheet((0.15, 0.066), printed("train-ticket", 0.45), curl=0.003, waves=0.0018, seed=5), (0, 0, 0.0004), 5)
    cup = Stuff((0.55, 0.37, 0.22), 0.75)
    put(turned([(0, 0), (0.028, 0), (0.04, 0.1)], cup), (-0.075, 0.105, 0))
    lid = [(0.041, 0.1), (0.042, 0.104), (0.04, 0.112), (0.037, 0.112), (0.036, 0.108), (0, 0.108)]
    put(turned(lid, Stuff((0.75, 0.74, 0.72), 0.3)), (-0.075, 0.105, 0))
    put(block((0.075, 0.155, 0.008), Stuff(BLACK, 0.07, Clearcoat=1.0), 0.0035), (0.137, 0.085, 0), -18)
    tube([(-0.2, 0.02, 0.002), (-0.12, -0.07, 0.002), (-0.02, -0.06, 0.002), (0.06, -0.09, 0.002), (0.2, -0.07, 0.002)], 0.0014, Stuff((0.75, 0.75, 0.75), 0.4))
    camera((0.012, -0.105, 0.165), (0.003, 0.006, 0), 28, 5.6, -4)


def business_card():
    room()
    daylight(-1, 1.0)
    table(wood((0.05, 0.028, 0.016), (0.17, 0.095, 0.055), 0.3, 0.36))
    put(sheet((0.085, 0.055), printed("business-card", 0.45, 0.25), waves=0.0005, steps=12), (0, 0, 0.0004), -8)
    alloy = metal((0.55, 0.56, 0.58), 0.36)
    put(block((0.32, 0.22, 0.012), alloy, 0.004), (0.02, 0.165, 0), 2)
    black = Stuff(BLACK, 0.45)
    for row in range(4):
        for n in range(14):
            if row == 0 and 3 <= n <= 8:
                continue
            put(block((0.0165, 0.0165, 0.0012), black, 0.0012), (-0.125 + n * 0.0195 - row * 0.003 * 0, 0.135 + row * 0.0195, 0.012), 2)
    put(block((0.113, 0.0165, 0.0012), black, 0.0012), (-0.0175, 0.137, 0.012), 2)
    pen((0.085, -0.01, 0), 158)
    camera((0.0, -0.08, 0.105), (0.0, 0.008, 0), 28, 4, 2)


def recipe_card():
    room(0.45)
    daylight(-1, 1.1)
    board = wood(*PALE, 0.16, 0.55)
    flour = board.ramp(board.noise(board.place(), 14, 12, 0.72, 0.4), [(0.5, (0, 0, 0)), (0.66, (1, 1, 1))])
    colour = board.skin.inputs["Base Color"].links[0].from_socket
    board.put(board.skin.inputs["Base Color"], board.mix(flour, colour, (0.82, 0.8, 0.75)))
    table(board)
    put(sheet((0.148, 0.102), printed("recipe-card", 0.6), curl=0.004, waves=0.0015, seed=6), (-0.005, 0, 0.0004), 4)
    egg = [(0.0221 * math.sin(t) * (1 - 0.13 * math.cos(t + math.pi)), 0.029 - 0.029 * math.cos(t)) for t in (math.pi * n / 28 for n in range(29))]
    for at, turn, tone in (((0.098, 0.07, 0.021), 30, (0.62, 0.36, 0.22)), ((0.13, 0.03, 0.021), 140, (0.7, 0.47, 0.31))):
        shell = Stuff(tone, 0.5, Subsurface=0.05)
        shell.bump(shell.noise(shell.place(), 900, 2), 0.25, 0.0002)
        put(turned(egg, shell), at, turn, 90)
    oak = wood((0.4, 0.26, 0.14), (0.6, 0.43, 0.27), 1, 0.6)
    pin = [(0, 0), (0.01, 0.002), (0.013, 0.03), (0.009, 0.09), (0.024, 0.092), (0.026, 0.1), (0.026, 0.34), (0.009, 0.35), (0.013, 0.42), (0, 0.44)]
    put(turned(pin, oak), (0.35, 0.115, 0.026), -84, 90)
    put(turned([(0, 0), (0.05, 0.002), (0.07, 0.05), (0.067, 0.05), (0.048, 0.006), (0, 0.005)], Stuff((0.6, 0.65, 0.66), 0.15)), (-0.155, 0.1, 0))
    put(turned([(0.0, 0.034), (0.03, 0.031), (0.06, 0.026)], Stuff((0.85, 0.83, 0.78), 1.0).bump(0.5, 0.0)), (-0.155, 0.1, 0))
    camera((0.0, -0.105, 0.165), (0.0, 0.01, 0), 28, 5.6, -3)


def paint_tin():
    room(0.5)
    daylight(-1, 1.1, behind=True)
    floor = plaster((0.42, 0.41, 0.39), 0.8, 1.5)
    table(floor)
    wall(plaster((0.5, 0.58, 0.48)), 0.5)
    steel = metal((0.72, 0.72, 0.72), 0.25)
    put(turned([(0.0845, 0.008), (0.0845, 0.172)], printed("paint-label", 0.3, 0.05), 96), (0, 0, 0), 174)
    tin = [(0, 0), (0.085, 0), (0.087, 0.003), (0.0835, 0.008), (0.0835, 0.172), (0.087, 0.177), (0.086, 0.181), (0.078, 0.18), (0.076, 0.174), (0, 0.174)]
    put(turned(tin, steel, 96), (0, 0, 0))
    paint = Stuff((0.25, 0.34, 0.23), 0.35)
    random.seed(4)
    for angle, length in ((-38, 0.07), (-31, 0.04), (52, 0.05)):
        a = math.radians(angle)
        x, y = math.sin(a) * 0.0855, -math.cos(a) * 0.0855
        tube([(x, y, 0.181), (x * 1.004, y * 1.004, 0.16), (x * 1.002, y * 1.002, 0.181 - length)], 0.0026, paint)
    tube([(-0.087, 0, 0.14), (-0.098, -0.04, 0.07), (-0.06, -0.115, 0.03), (0.02, -0.125, 0.028), (0.08, -0.075, 0.055), (0.087, 0, 0.14)], 0.0016, steel)
    brush((-0.07, -0.05, 0.1875), 34, paint)
    camera((0.03, -0.33, 0.24), (0.0, 0, 0.096), 28, 4, 2, (0, -0.085, 0.1))


def brush(at, turn, paint):
    hair = Stuff((0.05, 0.035, 0.025), 0.7)
    hair.bump(hair.noise(hair.place((3, 900, 60)), 1, 3), 0.8, 0.001)
    handle = [(0.007, 0), (0.011, 0.01), (0.0075, 0.05), (0.009, 0.1), (0.0125, 0.13), (0.006, 0.145), (0, 0.146)]
    parts = [
        put(block((0.032, 0.05, 0.011), paint, 0.004), (0.016, 0, 0)),
        put(block((0.03, 0.051, 0.012), hair, 0.002), (0.045, 0, -0.0005)),
        put(block((0.035, 0.054, 0.015), metal((0.6, 0.6, 0.58), 0.3), 0.003), (0.077, 0, -0.002)),
        put(turned(handle, wood((0.4, 0.2, 0.08), (0.6, 0.36, 0.18), 1, 0.3)), (0.093, 0, 0.0055), 90, 90),
    ]
    whole = bpy.data.objects.new("brush", None)
    bpy.context.collection.objects.link(whole)
    for part in parts:
        part.parent = whole
    return put(whole, at, turn)


def type_plate():
    room(0.35, (0.9, 0.93, 1))
    lamp((0.06, -0.5, 0.2), (0, 0, 0), (0.03, 0.03), 2.4, (1, 0.98, 0.94))
    lamp((-1.1, -0.8, 1.0), (0, 0, 0), (0.5, 0.9), 14, (0.95, 0.97, 1))
    enamel = Stuff((0.74, 0.75, 0.76), 0.2, Clearcoat=0.5)
    enamel.bump(enamel.noise(enamel.place(), 90, 2), 0.06, 0.0004)
    put(block((0.6, 0.4, 0.85), enamel, 0.012), (0.12, 0.2, -0.66))
    put(face((0.14, 0.07), printed("type-plate", 0.3, 0.06, Metallic=0.25)), (0, -0.0012, 0), 0, 90)
    seal = Stuff((0.05, 0.05, 0.055), 0.5)
    hoop = [(math.sin(a / 16 * math.tau) * 0.17, 0, math.cos(a / 16 * math.tau) * 0.17) for a in range(16)]
    put(tube(hoop, 0.016, metal((0.7, 0.71, 0.73), 0.18), True), (0.12, -0.005, -0.255))
    put(disc(0.17, Stuff((0.03, 0.035, 0.04), 0.05)), (0.12, -0.006, -0.255), lean=90)
    for x in (-0.084, 0.084):
        put(turned([(0, 0), (0.0042, 0), (0.0042, 0.0012), (0.003, 0.002), (0, 0.0016)], metal(), 24), (x, 0, 0.01), lean=90)
    put(block((0.58, 0.004, 0.003), seal), (0.12, 0.0, 0.062))
    camera((-0.03, -0.165, 0.03), (0.004, 0, -0.007), 28, 5.6, 3)


def key_tag():
    room()
    daylight(1, 1.0)
    table(wood(*PALE, 0.12))
    put(sheet((0.07, 0.042), printed("key-tag", 0.6, 0.3), waves=0.0012, seed=2, steps=16), (0.02, -0.012, 0.0004), 10)
    put(turned([(0.0022, 0), (0.0036, 0), (0.0036, 0.0006), (0.0022, 0.0006)], metal((0.75, 0.6, 0.3), 0.25), 24), (-0.007, -0.0165, 0.0018))
    ring((-0.031, -0.012, 0.003), 0.0135)
    tube([(-0.007, -0.0165, 0.003), (-0.013, -0.0125, 0.005), (-0.0185, -0.015, 0.0045)], 0.0007, Stuff((0.5, 0.1, 0.07), 0.8))
    key((-0.035, 0.006, 0.0005), 100, True, 3)
    key((-0.05, -0.006, 0.0005), 150, seed=7)
    pen((0.07, 0.05, 0), 96, (0.3, 0.03, 0.03))
    camera((0.004, -0.062, 0.098), (0.0, -0.002, 0), 28, 4.5, -5)


def parcel():
    room(0.5)
    daylight(-1, 1.4)
    mat = cloth((0.16, 0.11, 0.065), 300)
    mat.bump(mat.noise(mat.place(), 260, 6, 0.8), 1.0, 0.008)
    table(plaster((0.33, 0.32, 0.31), 0.5, 2))
    put(block((0.75, 0.48, 0.018), mat, 0.008), (0.03, 0.05, 0), -4)
    card = Stuff(rough=0.85)
    lines = card.noise(card.place((260, 4, 4)), 1, 3)
    card.put(card.skin.inputs["Base Color"], card.ramp(card.noise(card.place(), 11, 8), [(0.3, (0.36, 0.235, 0.13)), (0.7, (0.45, 0.3, 0.175))]))
    card.bump(lines, 0.12, 0.0006)
    put(block((0.36, 0.27, 0.16), card, 0.003), (0, 0, 0.018), 8)
    tape = Stuff((0.42, 0.27, 0.13), 0.14, Clearcoat=0.8)
    put(block((0.362, 0.05, 0.0004), tape), (0, 0, 0.178), 8)
    put(block((0.0006, 0.05, 0.06), tape), (-0.1788, -0.0251, 0.119), 8)
    put(sheet((0.16, 0.12), printed("parcel-label", 0.4, 0.08), waves=0.0003, steps=12), (-0.045, -0.052, 0.1782), 10)
    put(block((1.2, 0.05, 1.0), Stuff((0.05, 0.1, 0.09), 0.35), 0.004), (0, 0.42, 0.02))
    camera((-0.05, -0.2, 0.45), (-0.028, -0.028, 0.17), 27, 5.6, 5)


def notebook():
    upright()
    room()
    daylight(-1, 1.0)
    table(wood((0.1, 0.05, 0.025), (0.33, 0.19, 0.1), 0.18))
    put(block((0.292, 0.208, 0.011), Stuff((0.03, 0.06, 0.07), 0.6), 0.002), (-0.07, 0, 0), 3)
    put(block((0.286, 0.203, 0.0105), Stuff((0.72, 0.69, 0.6), 0.9), 0.002), (-0.07, 0, 0.001), 3)
    put(sheet((0.143, 0.202), printed("notebook", 0.7), waves=0.0016, seed=11), (0.0015, 0.0037, 0.0118), 3)
    put(sheet((0.143, 0.202), Stuff((0.73, 0.71, 0.64), 0.8), waves=0.0018, seed=4), (-0.1415, -0.0037, 0.0118), 3)
    pen((0.056, -0.085, 0.0135), 168, (0.25, 0.05, 0.03))
    mug((0.115, 0.105, 0), (0.5, 0.56, 0.55), True, -60)
    camera((0.025, -0.085, 0.215), (0.01, 0.016, 0.01), 28, 5.6, 4)


def doorbells():
    upright()
    room(0.8, (0.85, 0.9, 1))
    daylight(-1, 1.0, behind=True)
    bricks = Stuff(rough=0.9)
    tex = bricks.node(
        "TexBrick",
        {"Vector": bricks.node("Mapping", {"Vector": bricks.node("TexCoord").outputs["Object"], "Location": (0.04, 0.03, 0)}).outputs[0],
         "Color1": (0.34, 0.1, 0.055, 1), "Color2": (0.2, 0.065, 0.045, 1), "Mortar": (0.36, 0.34, 0.3, 1),
         "Scale": 1.0, "Mortar Size": 0.006, "Mortar Smooth": 0.3, "Brick Width": 0.24, "Row Height": 0.075},
    )
    worn = bricks.ramp(bricks.noise(bricks.place(), 60, 8, 0.7), [(0.25, (0.6, 0.6, 0.6)), (0.75, (1.15, 1.12, 1.1))])
    bricks.put(bricks.skin.inputs["Base Color"], bricks.mix(1.0, tex.outputs["Color"], worn, "MULTIPLY"))
    bricks.bump(bricks.maths("SUBTRACT", bricks.noise(bricks.place(), 160, 6), bricks.maths("MULTIPLY", tex.outputs["Fac"], 2)), 0.6, 0.004)
    wall(bricks)
    brass = metal((0.66, 0.5, 0.26), 0.3, True)
    put(block((0.185, 0.008, 0.205), brass, 0.003), (0.018, -0.004, -0.1025))
    put(face((0.138, 0.184), printed("doorbells", 0.35, 0.05)), (-0.001, -0.0086, 0), lean=90)
    for n in range(4):
        z = 0.0585 - n * 0.0391
        put(turned([(0, 0), (0.0125, 0), (0.0125, 0.0035), (0.0105, 0.0045), (0.009, 0.003), (0.0085, 0.0065), (0, 0.0078)], brass, 48), (0.0895, -0.008, z), lean=90)
    for x, z in ((-0.066, 0.094), (0.101, 0.094), (-0.066, -0.094), (0.101, -0.094)):
        put(turned([(0, 0), (0.0035, 0), (0.0032, 0.0012), (0, 0.0016)], metal((0.5, 0.4, 0.25)), 24), (x, -0.0082, z), lean=90)
    camera((-0.05, -0.265, 0.03), (0.014, 0, -0.002), 27, 6, -2)


def opening_hours():
    upright()
    room(0.9, (0.85, 0.92, 1))
    daylight(1, 1.0, behind=True)
    paint = Stuff((0.11, 0.035, 0.028), 0.3, Clearcoat=0.3)
    paint.bump(paint.noise(paint.place((1, 1, 0.12)), 150, 5), 0.2, 0.0012)
    wall(paint)
    for at, size in (((-0.27, -0.012, -1), (0.13, 0.03, 2)), ((0.27, -0.012, -1), (0.13, 0.03, 2)), ((0, -0.012, -0.42), (0.409, 0.03, 0.12)), ((0, -0.012, 0.3), (0.409, 0.03, 0.12))):
        put(block(size, paint, 0.006), at)
    put(face((0.3, 0.4), printed("opening-hours", 0.18, 0.03, Clearcoat=0.6)), (0, -0.0055, 0.0), 0.5, 90)
    put(block((0.305, 0.004, 0.405), Stuff((0.03, 0.07, 0.09), 0.3), 0.0015), (0, -0.003, -0.2025), 0.5)
    brass = metal((0.7, 0.52, 0.25), 0.2)
    put(block((0.05, 0.006, 0.2), brass, 0.003), (0.272, -0.03, -0.2))
    tube([(0.272, -0.03, -0.08), (0.272, -0.08, -0.08), (0.25, -0.085, -0.08), (0.17, -0.082, -0.083)], 0.009, brass)
    for x, z in ((-0.14, 0.19), (0.14, 0.19), (-0.14, -0.19), (0.14, -0.19)):
        put(turned([(0, 0), (0.005, 0), (0.004, 0.002), (0, 0.0026)], brass, 24), (x, -0.006, z), lean=90)
    camera((-0.09, -0.56, 0.03), (0.03, 0, -0.01), 28, 5.6, 1.5)


def museum_tickets():
    room(0.6)
    daylight(1, 1.2)
    table(stone((0.5, 0.48, 0.45), (0.3, 0.29, 0.27), 0.6))
    stuff = printed("museum-ticket", 0.5)
    put(sheet((0.14, 0.0603), stuff, curl=0.003, waves=0.0012, seed=2), (0.006, 0.022, 0.0004), 13)
    put(sheet((0.14, 0.0603), stuff, curl=0.004, waves=0.0016, seed=7), (-0.004, -0.018, 0.0032), -3)
    frame = Stuff((0.03, 0.018, 0.012), 0.15, Clearcoat=1.0)
    dark = Stuff((0.012, 0.014, 0.016), 0.03)
    for x in (-0.033, 0.033):
        rim = [(x + math.sin(a / 12 * math.tau) * 0.027, 0, 0.022 + math.cos(a / 12 * math.tau) * 0.022) for a in range(12)]
        put(tube(rim, 0.0028, frame, True), (0.06, 0.095, 0), -12, -14)
        lens = put(turned([(0, 0), (0.025, 0.0)], dark), (0, 0, 0))
        lens.scale = (1, 0.86, 1)
        a = math.radians(-12)
        lens.location = (0.06 + x * math.cos(a), 0.095 + x * math.sin(a), 0.022)
        lens.rotation_euler = (math.radians(76), 0, a)
        put(tube([(x * 1.84, 0, 0.03), (x * 1.9, 0.05, 0.03), (x * 1.85, 0.12, 0.012)], 0.0022, frame), (0.06, 0.095, 0), -12)
    put(tube([(-0.008, 0, 0.03), (0, 0, 0.033), (0.008, 0, 0.03)], 0.0022, frame), (0.06, 0.095, 0), -12, -14)
    coin((-0.085, 0.035, 0))
    coin((-0.093, 0.052, 0), (0.68, 0.66, 0.6), 0.0128)
    coin((0.088, -0.03, 0), (0.55, 0.3, 0.19), 0.0094)
    camera((0.0, -0.115, 0.15), (0.002, 0.01, 0), 28, 5.6, 3)


def books():
    room(0.45)
    daylight(-1, 1.0, behind=True)
    table(wood(*PALE, 0.3))
    wall(plaster((0.66, 0.6, 0.52)), 0.28)
    leaves = Stuff(rough=0.95)
    leaves.put(leaves.skin.inputs["Base Color"], leaves.ramp(leaves.noise(leaves.place((1, 1, 900)), 1, 2), [(0.3, (0.5, 0.45, 0.36)), (0.7, (0.74, 0.69, 0.58))]))
    height = 0.0
    for n, (thick, long, deep, turn, colour) in enumerate((
        (0.034, 0.25, 0.19, 1.5, (0.028, 0.14, 0.095)),
        (0.03, 0.235, 0.17, -3, (0.78, 0.67, 0.44)),
        (0.031, 0.215, 0.15, 3.5, (0.014, 0.05, 0.105)),
        (0.027, 0.2, 0.14, -5, (0.5, 0.07, 0.035)),
    )):
        cover = Stuff(colour, 0.5)
        a = math.radians(turn)
        for lift in (0, thick - 0.0025):
            put(block((long, deep, 0.0025), cover, 0.0008), (0, 0, height + lift), turn)
        put(block((long - 0.006, deep - 0.006, thick - 0.005), leaves), (0, 0.002, height + 0.0025), turn)
        back = put(block((long, 0.004, thick), cover, 0.0016), (deep / 2 * math.sin(a), -deep / 2 * math.cos(a), height), turn)
        out = deep / 2 + 0.0023
        put(face((long * 0.985, thick * 0.9), printed(f"book-{4 - n}", 0.5, 0.1)), (out * math.sin(a), -out * math.cos(a), height + thick / 2), turn, 90)
        height += thick
    mug((-0.02, 0.0, height), (0.65, 0.5, 0.33), False, 20)
    pilea((0.22, 0.1, 0), 1.0, 26, 3)
    camera((-0.06, -0.42, 0.15), (0.012, 0, 0.078), 30, 3.5, 1, (0, -0.09, 0.07))


def pilea(at, scale=1.0, leaves=40, seed=1):
    """Round leaves on thin stalks, in a pot of clay."""
    chance = random.Random(seed)
    x0, y0, z0 = at
    clay = plaster((0.5, 0.22, 0.12), 0.85, 0.6)
    pot = [(0, 0), (0.037, 0), (0.05, 0.075), (0.055, 0.075), (0.057, 0.095), (0.052, 0.095), (0.05, 0.08), (0, 0.08)]
    put(turned([(r * scale, z * scale) for r, z in pot], clay), at)
    earth = Stuff((0.03, 0.018, 0.011), 1.0)
    earth.bump(earth.noise(earth.place(), 300, 5), 1.0, 0.004)
    put(turned([(0, 0.088 * scale), (0.03 * scale, 0.087 * scale), (0.051 * scale, 0.083 * scale)], earth), at)
    for n in range(leaves):
        green = Stuff((0.045 + chance.random() * 0.04, 0.16 + chance.random() * 0.09, 0.035), 0.32, Clearcoat=0.25, Subsurface=0.0)
        angle, up = n * 2.39996, 0.25 + 0.75 * (1 - n / leaves)
        out = (0.035 + 0.075 * (n / leaves) ** 0.7) * scale * (0.85 + 0.3 * chance.random())
        top = Vector((x0 + math.cos(angle) * out, y0 + math.sin(angle) * out, z0 + (0.1 + 0.12 * up + 0.015 * chance.random()) * scale))
        root = Vector((x0 + math.cos(angle) * 0.006, y0 + math.sin(angle) * 0.006, z0 + (0.085 + 0.06 * up) * scale))
        tube([root, root.lerp(top, 0.5) + Vector((0, 0, 0.012 * scale)), top], 0.0009 * scale, Stuff((0.18, 0.2, 0.06), 0.5))
        radius = (0.017 + 0.014 * chance.random()) * scale
        blade = turned([(0, 0), (radius * 0.12, -0.0006), (radius * 0.6, 0.0004), (radius * 0.92, -0.0012), (radius, -0.003 * scale)], green, 32)
        blade.location = top
        outward = Vector((math.cos(angle) * (0.7 - 0.5 * up), math.sin(angle) * (0.7 - 0.5 * up), 0.6 + 0.5 * up))
        blade.rotation_euler = (outward + Vector((chance.random() - 0.5, chance.random() - 0.5, 0)) * 0.5).to_track_quat("Z", "Y").to_euler()


def plant():
    upright()
    room(0.5)
    daylight(-1, 1.2, sunny=False, behind=True)
    table(wood(*PALE, 0.2))
    wall(plaster((0.72, 0.7, 0.65)), 0.3)
    pilea((0, 0.03, 0), 1.15, 46, 2)
    label = put(face((0.05, 0.075), printed("plant-label", 0.5, 0.1)), (0.012, -0.0712, 0.1), 5, 80)
    put(block((0.05, 0.001, 0.075), Stuff((0.75, 0.74, 0.68), 0.6)), (0.0125, -0.07, 0.0625), 5, -10)
    put(turned([(0, 0), (0.03, 0), (0.031, 0.09), (0.012, 0.11), (0.012, 0.13), (0, 0.13)], Stuff((0.12, 0.2, 0.22), 0.1)), (-0.16, 0.14, 0))
    camera((0.03, -0.29, 0.19), (0.008, 0, 0.115), 28, 4, -2, (0.012, -0.07, 0.1))


def bulb_box():
    room(0.5)
    daylight(1, 1.0, behind=True)
    table(wood())
    wall(plaster((0.42, 0.5, 0.56)), 0.4)
    put(block((0.066, 0.066, 0.106), Stuff((0.66, 0.43, 0.05), 0.45), 0.0008), (-0.035, 0, 0), 22)
    a = math.radians(22)
    put(face((0.066, 0.1058), printed("bulb-box", 0.35, 0.05)), (-0.035 + 0.0332 * math.sin(a), -0.0332 * math.cos(a), 0.053), 22, 90)
    side = put(face((0.066, 0.1058), printed("bulb-box", 0.35, 0.05)), (-0.035 + 0.0332 * math.cos(a), 0.0332 * math.sin(a), 0.053), 112, 90)
    glass = Stuff((0.82, 0.81, 0.78), 0.3)
    glow = [(0.013, 0.028), (0.0155, 0.034)]
    # From the neck to the round top.
    glow += [(0.0155 + 0.0145 * (1 - math.cos(t * math.pi)) / 2, 0.034 + 0.036 * t) for t in (n / 14 for n in range(1, 15))]
    glow += [(0.03 * math.cos(t), 0.07 + 0.03 * math.sin(t)) for t in (math.pi / 2 * n / 18 for n in range(1, 19))]
    foot = [(0, 0), (0.004, 0), (0.006, 0.003)]
    for n in range(6):
        foot += [(0.0125, 0.005 + n * 0.0034), (0.0137, 0.0067 + n * 0.0034)]
    foot += [(0.0125, 0.0265), (0.0135, 0.029)]
    for profile, stuff in ((glow, glass), (foot, metal((0.74, 0.72, 0.66), 0.22))):
        put(turned(profile, stuff), (0.0, -0.06, 0.0285), 48, 84)
    camera((0.0, -0.25, 0.145), (0.008, -0.01, 0.042), 28, 3.5, -1.5, (-0.02, -0.03, 0.05))


def floor_plan():
    room()
    daylight(-1, 1.0)
    table(wood((0.14, 0.075, 0.04), (0.42, 0.26, 0.145), 0.2))
    put(sheet((0.42, 0.297), printed("floor-plan", 0.65), curl=0.012, waves=0.0012, seed=9, fold=0.001), (0, 0, 0), -4)
    steel = metal((0.7, 0.7, 0.7), 0.3, True)
    put(block((0.3, 0.028, 0.001), steel, 0.0003), (0.035, -0.085, 0.0032), 5)
    pen((-0.07, 0.09, 0.005), 66, (0.6, 0.42, 0.05), 0.17)
    mug((0.235, 0.13, 0), (0.7, 0.68, 0.62), True, 200)
    put(block((0.06, 0.045, 0.02), Stuff((0.75, 0.74, 0.7), 0.8), 0.005), (-0.225, 0.11, 0), 33)
    camera((0.02, -0.25, 0.41), (0.0, -0.004, 0), 27, 6, 3)


def poster():
    upright()
    room(0.8, (0.9, 0.93, 1))
    daylight(-1, 1.3, behind=True)
    wall(plaster((0.55, 0.52, 0.46), coarse=3))
    put(sheet((0.42, 0.594), printed("poster", 0.5, 0.05), curl=0.006, waves=0.004, seed=12), (0.0, -0.002, 0), 0, 90, 0).rotation_euler = (math.radians(90), math.radians(0.8), 0)
    tape = Stuff((0.7, 0.66, 0.52), 0.5)
    for x, z, turn in ((-0.2, 0.29, 40), (0.205, 0.288, -44), (-0.207, -0.288, -38), (0.2, -0.292, 46)):
        put(block((0.07, 0.02, 0.0004), tape), (x, -0.0135, z)).rotation_euler = (math.radians(90), math.radians(turn), 0)
    put(block((0.1, 0.05, 2.5), Stuff((0.07, 0.09, 0.1), 0.4), 0.004), (0.41, -0.02, -1))
    camera((-0.13, -0.78, 0.02), (0.02, 0, 0.0), 28, 5.6, -1.5)


def thermostat():
    room(0.5)
    daylight(-1, 0.75, behind=True)
    wall(plaster((0.6, 0.66, 0.64), coarse=1.6))
    ringed = metal((0.75, 0.75, 0.76), 0.25, True)
    put(turned([(0.047, 0), (0.047, 0.021), (0.0455, 0.024), (0.041, 0.0245), (0.0405, 0.022)], ringed, 128), (0, 0, 0), lean=90)
    put(disc(0.041, printed("thermostat", 0.08, 0, Clearcoat=0.8)), (0, -0.0225, 0), lean=90)
    put(block((0.09, 0.012, 0.09), Stuff((0.78, 0.78, 0.76), 0.35), 0.006), (0.17, -0.006, -0.05))
    put(block((0.055, 0.008, 0.056), Stuff((0.8, 0.8, 0.78), 0.3), 0.003), (0.17, -0.015, -0.033), 0, -3)
    camera((-0.05, -0.215, 0.025), (0.02, 0, -0.001), 28, 5.6, 1.5)


def couch_receipt():
    room(0.5)
    daylight(-1, 1.2)
    wool = cloth((0.2, 0.215, 0.23), 1500)
    seat = put(block((0.72, 0.75, 0.2), wool, 0.06), (-0.1, 0, -0.2))
    put(block((0.72, 0.75, 0.2), wool, 0.06), (0.63, 0.01, -0.2))
    put(block((1.6, 0.25, 0.6), wool, 0.09), (0.2, 0.42, -0.2), 0, 8)
    pillow = put(block((0.4, 0.13, 0.4), cloth((0.5, 0.26, 0.08), 1100), 0.06), (0.3, 0.22, 0.0), -14, 24)
    pillow.modifiers["edge"].segments = 8
    put(sheet((0.08, 0.138), printed("couch-receipt", 0.5), curl=0.014, waves=0.003, seed=5, fold=0.002), (-0.02, -0.045, 0.001), -12)
    camera((0.0, -0.165, 0.15), (-0.012, -0.036, 0), 27, 4.5, -4)


def router():
    room(0.4)
    daylight(1, 0.9, behind=True)
    table(wood(*PALE, 0.25))
    wall(plaster((0.7, 0.68, 0.62)), 0.2)
    white = Stuff((0.75, 0.76, 0.76), 0.38)
    white.bump(white.noise(white.place(), 1100, 2), 0.12, 0.0002)
    put(block((0.22, 0.15, 0.034), white, 0.008), (0, 0, 0), 6)
    put(face((0.118, 0.051), printed("router-label", 0.4, 0.05)), (-0.02, -0.035, 0.0343), 6)
    slot = Stuff((0.02, 0.02, 0.022), 0.6)
    a = math.radians(6)
    for n in range(16):
        x, y = -0.085 + n * 0.0113, 0.032
        put(block((0.0035, 0.04, 0.0006), slot, 0.0002), (x * math.cos(a) - y * math.sin(a), x * math.sin(a) + y * math.cos(a), 0.0338), 6)
    for n in range(4):
        lit = Stuff((0.1, 0.7, 0.2), 0.4, Emission=(0.1, 1, 0.25, 1), Emission_Strength=5.0 if n != 2 else 0.2)
        x, y = 0.055 + n * 0.011, -0.06
        put(turned([(0, 0), (0.0016, 0), (0, 0.0006)], lit, 16), (x * math.cos(a) - y * math.sin(a), x * math.sin(a) + y * math.cos(a), 0.0341))
    for x in (-0.095, 0.095):
        put(block((0.015, 0.008, 0.15), slot, 0.003), (x * math.cos(a) - 0.08 * math.sin(a), x * math.sin(a) + 0.08 * math.cos(a), 0.015), 6, -4, x * 60)
    tube([(0.03, 0.08, 0.012), (0.05, 0.13, 0.01), (0.16, 0.12, 0.004), (0.2, 0.0, 0.004), (0.33, -0.08, 0.004)], 0.003, Stuff((0.6, 0.42, 0.03), 0.4))
    tube([(-0.03, 0.08, 0.012), (-0.06, 0.14, 0.01), (-0.16, 0.12, 0.004), (-0.24, 0.1, 0.004)], 0.0026, Stuff(BLACK, 0.4))
    camera((0.005, -0.185, 0.2), (-0.004, -0.012, 0.02), 28, 4.5, 3, (-0.02, -0.035, 0.034))


SCENES = {
    "everyday-01": till_receipt,
    "everyday-02": whiteboard,
    "everyday-03": meter,
    "everyday-04": parking_ticket,
    "everyday-05": medicine,
    "everyday-06": wifi_card,
    "everyday-07": train_ticket,
    "everyday-08": business_card,
    "everyday-09": recipe_card,
    "everyday-11": paint_tin,
    "everyday-12": type_plate,
    "everyday-13": key_tag,
    "everyday-14": parcel,
    "everyday-15": notebook,
    "everyday-16": doorbells,
    "everyday-17": opening_hours,
    "everyday-18": museum_tickets,
    "everyday-19": books,
    "everyday-20": plant,
    "everyday-21": bulb_box,
    "everyday-22": floor_plan,
    "everyday-23": poster,
    "everyday-24": thermostat,
    "receipt-couch": couch_receipt,
    "router": router,
}
