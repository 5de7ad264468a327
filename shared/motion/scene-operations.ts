// How the scenes of an explainer are changed. An explainer is a page with a board of scene cards and a record of the scenes'
// data; the studio names each change by one operation, and page and copy make it in the same way. Every operation is taken
// back by one other.

export type MotionOp =
  /** Adds a card and its data. `at` is its place in the data and `gap` the blank text behind it; both have usual values. */
  | { t: 'insert'; html: string; before: string | null; scene: SceneData; at?: number; gap?: string }
  | { t: 'remove'; id: string }
  /** Null stands for the end. */
  | { t: 'move'; id: string; before: string | null }
  /** Words, in the data and wherever the page shows them. */
  | { t: 'text'; path: string; value: string | null; place?: number }
  /** Anything else of a scene, such as how long it stays. */
  | { t: 'set'; path: string; value: unknown; place?: number }
  /** A setting of the whole explainer. */
  | { t: 'root'; key: string; value: string | null; place?: number }
  /** What was recorded for a scene; null when the recording no longer fits. */
  | { t: 'clips'; id: string; for: unknown; place?: number }
  | { t: 'icon'; id: string; body: string }
  | { t: 'art'; id: string; svg: string | null; model3d: object | null }
  /** All that a scene shows, as it was. `kit` is the page's mark for drawn models. */
  | { t: 'visual'; id: string; visual: object | null; place?: number; kit?: string | null }
  | { t: 'director'; director: object | null; place?: number };

export interface SceneData {
  id: string;
  [field: string]: unknown;
}

export type MotionOpRefusal = 'bad_op' | 'no_scene' | 'bad_value';

export const MAX_MOTION_OPS = 64;
/** In characters, for a card and for a drawing. */
export const MAX_SCENE_MARKUP = 200_000;

/** The id of a scene. */
export function isSceneToken(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,64}$/.test(value);
}

/**
 * Sets what stands at a path such as "scenes.2.title"; without a value it is taken away. What doesn't exist isn't entered:
 * then the answer is false. `place` says where among its siblings a new name goes.
 */
export function setAt(object: object, path: string, value: unknown, place?: number): boolean {
  const keys = path.split('.');
  const last = keys.pop()!;
  const holder = keys.length ? getAt(object, keys.join('.')) : object;
  if (!isHolder(holder) || !isOwnName(holder, last)) return false;
  if (value === null || value === undefined) {
    delete holder[last];
    return true;
  }
  const behind = Object.hasOwn(holder, last) || place === undefined ? [] : Object.keys(holder).slice(place);
  holder[last] = value;
  if (!Array.isArray(holder)) for (const key of behind) moveToEnd(holder, key);
  return true;
}

/** What stands there; undefined when nothing does. */
export function getAt(object: object, path: string): unknown {
  let at: unknown = object;
  for (const key of path.split('.')) {
    if (!isHolder(at) || !isOwnName(at, key) || !Object.hasOwn(at, key)) return undefined;
    at = at[key];
  }
  return at;
}

/** The place of a name among its siblings, for putting it back there. */
export function placeAt(object: object, path: string): number {
  const keys = path.split('.');
  const last = keys.pop()!;
  const holder = keys.length ? getAt(object, keys.join('.')) : object;
  return isHolder(holder) ? Object.keys(holder).indexOf(last) : -1;
}

/** A record or a list: both have names for what they hold. */
function isHolder(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** Not a name that every object has, and in a list one of its places or the next one. */
function isOwnName(holder: object, key: string): boolean {
  if (Array.isArray(holder)) return /^\d+$/.test(key) && Number(key) <= holder.length;
  return !/^(?:__proto__|constructor|prototype)$/.test(key);
}

function moveToEnd(holder: Record<string, unknown>, key: string): void {
  const value = holder[key];
  delete holder[key];
  holder[key] = value;
}
