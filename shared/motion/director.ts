// The record by which an explainer directs its animated scenes. It is written by a model and kept only as far as it makes
// sense.
import { textsIn } from '../values/given.ts';
import { isRecord } from '../values/is-record.ts';
import { isSceneToken } from './scene-operations.ts';

/**
 * The source and the acts are required. Of the assets, the credits and `facing`, entries that
 * don't fit are dropped and the rest is kept.
 */
export interface Director {
  v: 1;
  src: string;
  acts: DirectorAct[];
  assets: string[];
  credits: string[];
  /** The side that a model looks to. */
  facing?: Record<string, string>;
}

export interface DirectorAct {
  id: string;
  scenes: string[];
  /** Its texts. */
  T: Record<string, string>;
  uses?: Record<string, string[]>;
}

const MAX_SOURCE = 200_000;
const NAME = /^[a-z0-9-]{1,80}$/;

/** Null when it can't direct anything. */
export function cleanDirector(given: unknown): Director | null {
  if (!isRecord(given) || !isSource(given.src) || !Array.isArray(given.acts)) return null;
  if (!given.acts.length || given.acts.length > 12) return null;
  const acts = given.acts.map(cleanAct);
  // A single act that can't be used refuses the whole record.
  if (!acts.every((act) => act !== null)) return null;
  // Filtered here and cut to 60 only below, so names that don't fit take no room from those that
  // do.
  const assets = textsIn(given.assets).filter((name) => NAME.test(name));
  const credits = textsIn(given.credits).filter((text) => /^[^<>]{1,300}$/.test(text));
  // A side is a sign and an axis, such as `+x` or `-z`; `+y` is dropped.
  const facing = entriesOf(given.facing).filter(
    ([name, side]) => NAME.test(name) && /^[+-][zx]$/.test(String(side)),
  );
  return {
    v: 1,
    src: given.src,
    acts,
    assets: assets.slice(0, 60),
    credits: credits.slice(0, 30),
    ...(facing.length && { facing: Object.fromEntries(facing) as Record<string, string> }),
  };
}

function cleanAct(given: unknown): DirectorAct | null {
  // `a7` and `a12` pass, `a123` doesn't.
  if (!isRecord(given) || !/^a\d{1,2}$/.test(String(given.id))) return null;
  // Unfit tokens go first, then the list is cut to 12. An act left without scenes is refused.
  const scenes = textsIn(given.scenes).filter(isSceneToken).slice(0, 12);
  if (!scenes.length) return null;
  const texts = entriesOf(given.T).filter(([name, text]) => isIdentifier(name) && typeof text === 'string');
  // A scene stays only with at least one usable name; when no scene is left, the act has no `uses`
  // at all.
  const uses = entriesOf(given.uses).flatMap(([scene, names]) => {
    const known = textsIn(names).filter(isIdentifier);
    return isSceneToken(scene) && known.length ? [[scene, known] as const] : [];
  });
  return {
    id: String(given.id),
    scenes,
    T: Object.fromEntries(texts.slice(0, 80).map(([name, text]) => [name, String(text).slice(0, 400)])),
    ...(uses.length && { uses: Object.fromEntries(uses) }),
  };
}

/** The text that describes the direction. */
function isSource(value: unknown): value is string {
  return (
    typeof value === 'string' && value.trim() !== '' && value.length <= MAX_SOURCE && !value.includes('\0')
  );
}

function isIdentifier(name: string): boolean {
  // The three names are refused because, as keys of a plain object, they can reach its prototype
  // instead of an entry.
  return /^[A-Za-z_$][\w$]{0,40}$/.test(name) && !/^(?:__proto__|constructor|prototype)$/.test(name);
}

/**
 * Anything but a record counts as empty, so optional fields need no check of their own.
 */
function entriesOf(value: unknown): [string, unknown][] {
  return isRecord(value) ? Object.entries(value) : [];
}
