// An explainer that is being made, as people see it: a tile for each scene, and what a new reading has brought.
import type { LiveDto, LiveScene } from './live-reading.ts';
import type { SceneModel } from './script.ts';

export interface LiveBuildView {
  title: string | null;
  theme: string | null;
  writing: boolean;
  next: string | null;
  tiles: LiveTile[];
  /** Planned seconds of the whole. */
  total: number;
  /** So many of the drawn pictures are there. */
  drawn: number;
  drawings: number;
  voicedLines: number;
}

export interface LiveTile {
  id: string;
  /** From 1. */
  n: number;
  title: string | null;
  /** Of its picture. */
  kind: string | null;
  layout: string;
  /**
   * The first that fits wins, in the order drawing, building, ready; a scene that has no picture
   * to show is "written".
   */
  state: 'drawing' | 'building' | 'ready' | 'written';
  /** Seconds of its spoken line. */
  voiced: number | null;
  /** Planned seconds. */
  sec: number;
  /** What its picture is labelled with. */
  parts: string[];
  /** The parts of its model that were built last. */
  building: string[];
}

/** Ids of scenes. */
export interface LiveChangeSet {
  added: string[];
  drawn: string[];
  voiced: string[];
  removed: string[];
  built: string[];
}

/**
 * Labels are cut from the front and built parts from the back: a tile keeps the first four labels,
 * but the last six names of the model.
 */
const MOST_PARTS = 4;
const MOST_BUILT = 6;

/**
 * Without a reading the view is empty but complete, so callers need no case of their own for it.
 */
export function liveView(dto: LiveDto | null): LiveBuildView {
  if (!dto) {
    return {
      title: null,
      theme: null,
      writing: false,
      next: null,
      tiles: [],
      total: 0,
      drawn: 0,
      drawings: 0,
      voicedLines: 0,
    };
  }
  // A map, so that a reference such as "constructor" finds nothing instead of an inherited
  // property. If an id comes twice, the later scene is the one found.
  const byId = new Map(dto.scenes.map((scene) => [scene.id, scene]));
  const tiles = dto.scenes.map((scene, at) => tileOf(dto, scene, at, byId));
  // Only scenes with a diagram of their own count; one that uses another's picture would count it
  // twice.
  const drawings = dto.scenes.filter(isDiagram);
  return {
    title: dto.title,
    theme: dto.theme,
    writing: dto.writing,
    next: dto.writing ? dto.next : null,
    tiles,
    total: tiles.reduce((sum, { sec }) => sum + sec, 0),
    drawn: drawings.filter((scene) => !isUndrawn(dto, scene)).length,
    drawings: drawings.length,
    voicedLines: tiles.filter(({ voiced }) => voiced !== null).length,
  };
}

/**
 * Compares by scene id alone, so a scene that merely moved is no change. With nothing before,
 * every scene is added.
 */
export function liveChanges(before: LiveDto | null, now: LiveDto): LiveChangeSet {
  const was = new Map(before?.scenes.map((scene) => [scene.id, scene]));
  const isThere = new Set(now.scenes.map(({ id }) => id));
  const ids = (scenes: readonly LiveScene[]) => scenes.map(({ id }) => id);
  // A film counts at once, even while the scene is still listed as being drawn; a drawing or model
  // counts only when it is off that list.
  const isDrawn = (dto: LiveDto, scene: LiveScene | undefined) =>
    scene !== undefined && hasArt(scene) && (Boolean(scene.film) || !dto.drawing.includes(scene.id));
  // A scene may stand in several lists, such as added and drawn. For voiced only the presence of a
  // length matters, so a line whose length changes isn't reported again. A model that disappears
  // isn't "built", since its signature is then empty.
  return {
    added: ids(now.scenes.filter(({ id }) => !was.has(id))),
    drawn: ids(
      now.scenes.filter((scene) => isDrawn(now, scene) && !(before && isDrawn(before, was.get(scene.id)))),
    ),
    voiced: [...now.voiced.keys()].filter((id) => !before?.voiced.has(id)),
    removed: [...was.keys()].filter((id) => !isThere.has(id)),
    built: now.kit3d
      ? ids(now.scenes.filter((scene) => modelSig(scene) && modelSig(scene) !== modelSig(was.get(scene.id))))
      : [],
  };
}

export function isDiagram({ visual }: Pick<LiveScene, 'visual'>): boolean {
  return visual?.kind === 'diagram';
}

/** The model of a drawn picture. */
export function modelOf(scene: Pick<LiveScene, 'visual'>): SceneModel | null {
  // The reading checks just the id and narration of a scene, so the model's form is tested here.
  // An empty list of parts counts as no model.
  const model = isDiagram(scene) ? scene.visual?.model3d : undefined;
  return Array.isArray(model?.parts) && model.parts.length > 0 ? model : null;
}

/** Another one for each form of the model; empty without one. */
export function modelSig(scene: Pick<LiveScene, 'visual'> | undefined): string {
  const model = scene && modelOf(scene);
  // The text follows the order of keys, so the same model with its keys in another order counts as
  // a new form.
  return model ? JSON.stringify(model) : '';
}

/** It has a film, a drawing or a model. */
export function hasArt(scene: Pick<LiveScene, 'visual' | 'film'>): boolean {
  return Boolean(scene.film || (isDiagram(scene) && scene.visual?.svg) || modelOf(scene));
}

function isUndrawn({ drawing }: LiveDto, scene: LiveScene): boolean {
  // Being on the drawing list outweighs a drawing that is already there: it is being made again. A
  // film outweighs both.
  return isDiagram(scene) && !scene.film && (drawing.includes(scene.id) || !hasArt(scene));
}

function tileOf(dto: LiveDto, scene: LiveScene, at: number, byId: ReadonlyMap<string, LiveScene>): LiveTile {
  const { id, visual, title, kicker, layout, beats } = scene;
  // The reference is followed one step, and stays undefined if no scene has that id.
  const used = visual?.kind === 'use' ? byId.get(String(visual.ref)) : undefined;
  const picture = isDiagram(scene) ? scene : used;
  const isPending = isUndrawn(dto, scene) || (used !== undefined && isUndrawn(dto, used));
  // Asked of the scene that owns the picture, so a tile that borrows a model shows it being built
  // too. A pending picture is never "building".
  const isBuilding = !isPending && dto.kit3d && picture !== undefined && dto.building3d.includes(picture.id);
  const isReady = isDiagram(scene) || used !== undefined || Boolean(scene.film);
  const labels = (Array.isArray(beats) ? beats : []).filter((beat) => beat?.do === 'label');
  // Empty unless the model is at work, so a finished tile names no parts.
  const parts = isBuilding && picture ? (modelOf(picture)?.parts ?? []) : [];
  return {
    id,
    n: at + 1,
    title: words(title) || words(kicker) || null,
    kind: visual?.kind ?? null,
    layout: typeof layout === 'string' ? layout : '',
    state: isPending ? 'drawing' : isBuilding ? 'building' : isReady ? 'ready' : 'written',
    voiced: dto.voiced.get(id) ?? null,
    sec: dto.sec.get(id) ?? 0,
    parts: distinct(labels.map(({ text }) => text)).slice(0, MOST_PARTS),
    building: distinct(parts.map((part) => part?.name)).slice(-MOST_BUILT),
  };
}

function distinct(texts: readonly unknown[]): string[] {
  // Texts are trimmed before they are compared, so "Fan" and " Fan " become one; blank ones are
  // dropped. The first occurrence sets the place.
  return [...new Set(texts.map(words).filter(Boolean))];
}

function words(text: unknown): string {
  return typeof text === 'string' ? text.trim() : '';
}
