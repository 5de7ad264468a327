// Makes changes of an explainer on its page: all of a list, or none. The frame and the shell's copy run the same list.
import { markupOf } from '../../page/dom/one-element.ts';
import { quotedForSelector } from '../../page/element-id.ts';
import { isRecord } from '../../values/is-record.ts';
import { cleanDirector } from '../director.ts';
import {
  getAt,
  MAX_MOTION_OPS,
  type MotionOp,
  type MotionOpRefusal,
  placeAt,
  type SceneData,
  setAt,
} from '../scene-operations.ts';
import { cleanArtSvg, cleanIconBody, parseCard, SCENE_ATTR } from './clean-pieces.ts';
import {
  ART_ATTR,
  cardOf,
  cardsOf,
  KIT_ATTR,
  type MotionData,
  motionRoot,
  NARRATION_ATTR,
  placeUnit,
  readMotionData,
  renumber,
  TEXT_ATTR,
  unitOf,
  VOICE_ATTR,
  writeMotionData,
  writeText,
} from './motion-page.ts';

export type MotionOpsResult =
  /** `inverse` takes all of it back; it is empty when nothing has changed. */
  | { ok: true; inverse: MotionOp[] }
  | { ok: false; inverse: []; reason: 'no_root' | 'no_ops' | MotionOpRefusal };

/**
 * Operations run one after another on the same page and data, so each sees what those before it
 * did. A refusal undoes the finished ones and gives its reason.
 */
export function applyMotionOps(doc: Document, ops: unknown): MotionOpsResult {
  const root = motionRoot(doc);
  const data = root && readMotionData(root);
  if (!root || !data) return { ok: false, inverse: [], reason: 'no_root' };
  if (!Array.isArray(ops) || !ops.length || ops.length > MAX_MOTION_OPS) {
    return { ok: false, inverse: [], reason: 'no_ops' };
  }
  const page: Page = { doc, root, data };
  const inverses: MotionOp[][] = [];
  for (const op of ops) {
    const applied = applyOne(page, op);
    if (typeof applied === 'string') {
      // Backwards, because a path such as `scenes.3.title` holds only for the order of scenes at
      // the time it was noted. The operation that was refused has no inverse in the list.
      for (const back of inverses.reverse().flat()) applyOne(page, back);
      return { ok: false, inverse: [], reason: applied };
    }
    inverses.push(applied);
  }
  const inverse = inverses.reverse().flat();
  // Until here the changed data is only in memory; a list that changed nothing leaves the stored
  // data untouched.
  if (inverse.length) writeMotionData(root, data);
  return { ok: true, inverse };
}

interface Page {
  doc: Document;
  root: HTMLElement;
  /** Written back when all went well. */
  data: MotionData;
}

/** What takes the operation back, nothing when it changed nothing, or why it can't be made. */
type Applied = MotionOp[] | MotionOpRefusal;

function applyOne(page: Page, op: unknown): Applied {
  const kind = (op as MotionOp | null)?.t;
  // The operation comes from outside. `hasOwn` keeps out inherited names such as `toString`, which
  // a plain lookup would find.
  if (typeof kind !== 'string' || !Object.hasOwn(KINDS, kind)) return 'bad_op';
  return KINDS[kind](page, op as never);
}

const KINDS: { [Kind in MotionOp['t']]: (page: Page, op: Extract<MotionOp, { t: Kind }>) => Applied } = {
  // A scene has two positions: `at` is its place in the data, `before` names the card that it
  // stands in front of. They are separate because `move` reorders the cards alone.
  insert(page, { html, before, scene, at, gap }) {
    const { root, data, doc } = page;
    const card = parseCard(html, doc);
    const id = card?.getAttribute(SCENE_ATTR) ?? '';
    const place = at ?? data.scenes.length;
    // Card and scene must carry the same id, and neither the data nor the page may have it yet.
    // All checks come before the first change, since a refused insert isn't undone.
    if (!card || !isRecord(scene) || scene.id !== id || indexOf(data, id) >= 0 || cardOf(root, id)) {
      return 'bad_value';
    }
    if (!Number.isInteger(place) || place < 0 || place > data.scenes.length) return 'bad_value';
    const next = typeof before === 'string' ? cardOf(root, before) : null;
    if (before && !next) return 'no_scene';
    // Before the new card is on the page: its own paths are already written for its place and must
    // not be shifted along with the others.
    shiftPaths(page, place, 1);
    data.scenes.splice(place, 0, structuredClone(scene));
    placeUnit(
      root,
      typeof gap === 'string' && !gap.trim() ? [card, doc.createTextNode(gap)] : [card],
      next,
      doc,
    );
    renumber(root);
    return [{ t: 'remove', id }];
  },

  remove(page, { id }) {
    const { root, data, doc } = page;
    const card = cardOf(root, id);
    const at = indexOf(data, id);
    if (!card || at < 0) return 'no_scene';
    // The markup, the gap and the card behind are noted while the card is still in place; the
    // inverse needs all three.
    const html = markupOf(card);
    // What couldn't be brought back isn't taken away.
    if (!parseCard(html, doc)) return 'bad_op';
    const gap = unitOf(card)[1]?.nodeValue ?? '';
    const before = idBehind(root, card);
    for (const node of unitOf(card)) node.parentNode!.removeChild(node);
    const [scene] = data.scenes.splice(at, 1) as [SceneData];
    // With scene 2 of five gone, the texts of scenes 3 and 4 must point to 2 and 3. The noted
    // markup still says 2, which is right again when the inverse inserts it there.
    shiftPaths(page, at + 1, -1);
    renumber(root);
    return [{ t: 'insert', html, before, scene, at, gap }];
  },

  // Moves the card but not the scene in the data, so the paths on the cards stay valid and need no
  // shift. Without `before`, the card goes to the end.
  move({ root, doc }, { id, before }) {
    const card = cardOf(root, id);
    const next = typeof before === 'string' ? cardOf(root, before) : null;
    if (!card || (before && !next)) return 'no_scene';
    const was = idBehind(root, card);
    // The card is to stand before itself, or already stands where it should.
    if (next === card || was === (before ?? null)) return [];
    // Kept in a variable because the same nodes are placed again once they are off the page.
    const unit = unitOf(card);
    for (const node of unit) node.parentNode!.removeChild(node);
    placeUnit(root, unit.length === 1 ? [...unit, doc.createTextNode('')] : unit, next, doc);
    renumber(root);
    return [{ t: 'move', id, before: was }];
  },

  // For values that are text or not there yet; null takes the text away and empties the elements
  // that show it.
  text(page, { path, value, place }) {
    if (!isFieldPath(page.data, path) || (value !== null && typeof value !== 'string')) return 'bad_value';
    const was = getAt(page.data, path);
    if (was !== undefined && typeof was !== 'string') return 'bad_value';
    const applied = write(page, path, value, place, (at) => ({ t: 'text', path, value: was ?? null, ...at }));
    if (applied.length) for (const el of showing(page, TEXT_ATTR, path)) writeText(el, value ?? '');
    return applied;
  },

  // Takes a value of any kind and changes the data alone; nothing on the cards is drawn anew.
  set(page, { path, value, place }) {
    if (!isFieldPath(page.data, path)) return 'bad_value';
    const was = getAt(page.data, path) ?? null;
    return write(page, path, value, place, (at) => ({ t: 'set', path, value: was, ...at }));
  },

  root(page, { key, value, place }) {
    const mark = key === 'narration' ? NARRATION_ATTR : key === 'voice' ? VOICE_ATTR : null;
    if (mark) return markRoot(page, mark, key, value);
    const isSetting = typeof key === 'string' && /^[a-z][A-Za-z0-9]{0,39}$/.test(key);
    // For a key that can't be a setting this is undefined, which fails the check for null or a
    // string below. A list such as `scenes` fails it too.
    const was = isSetting ? (getAt(page.data, key) ?? null) : undefined;
    // The scenes and the director have operations of their own.
    if ((was !== null && typeof was !== 'string') || (value !== null && typeof value !== 'string')) {
      return 'bad_value';
    }
    return write(page, key, value, place, (at) => ({ t: 'root', key, value: was, ...at }));
  },

  // Names the scene by id, so the inverse finds it even at another index.
  clips(page, { id, for: clips, place }) {
    const at = indexOf(page.data, id);
    if (at < 0) return 'no_scene';
    const was = page.data.scenes[at]!.clips ?? null;
    return write(page, `scenes.${at}.clips`, clips, place, (where) => ({ t: 'clips', id, for: was, ...where }));
  },

  icon(page, { id, body }) {
    const icon = cleanIconBody(body);
    if (!icon) return 'bad_value';
    return show(page, id, (visual) => ({ ...visual, kind: 'icon', icon }));
  },

  // Replaces drawing and model together: whichever is null is gone afterwards. Without a model,
  // the kit mark on the root stays as it is.
  art(page, { id, svg, model3d }) {
    const art = svg === null ? null : cleanArtSvg(svg);
    if ((svg !== null && !art) || (model3d !== null && !isRecord(model3d))) return 'bad_value';
    const kit = model3d ? 'kit' : undefined;
    return show(
      page,
      id,
      ({ svg: _svg, model3d: _model, ...visual }) => ({
        ...visual,
        kind: 'diagram',
        ...(art && { svg: art }),
        ...(model3d && { model3d }),
      }),
      kit,
    );
  },

  // Sets the whole visual as given. This is also the inverse that `show` returns, for `icon` and
  // `art` as well, hence `place` and `kit`.
  visual(page, { id, visual, place, kit }) {
    if (visual !== null && !isRecord(visual)) return 'bad_value';
    return show(page, id, () => visual, kit === null || kit === 'kit' ? kit : undefined, place);
  },

  director(page, { director, place }) {
    const clean = director === null ? null : cleanDirector(director);
    if (director !== null && !clean) return 'bad_value';
    const was = (page.data.director as object | undefined) ?? null;
    const applied = write(page, 'director', clean, place, (at) => ({ t: 'director', director: was, ...at }));
    // The record is replaced as one value, so which of its texts differ isn't known and all that
    // are shown are written again.
    for (const el of page.root.querySelectorAll(`[${TEXT_ATTR}^="director."]`)) {
      const text = getAt(page.data, el.getAttribute(TEXT_ATTR)!);
      if (typeof text === 'string') writeText(el, text);
    }
    return applied;
  },
};

/** Whoever plays the page asks its root whether it is spoken, and by whom. */
function markRoot({ root }: Page, mark: string, key: string, value: string | null): Applied {
  if (value !== null && (typeof value !== 'string' || !/^[\w.:-]{1,80}$/.test(value))) return 'bad_value';
  const was = root.getAttribute(mark);
  if (was === value) return [];
  if (value === null) root.removeAttribute(mark);
  else root.setAttribute(mark, value);
  // These two marks are attributes of the root, not data, so there is no place to remember.
  return [{ t: 'root', key, value: was }];
}

/** What a scene shows. */
interface Visual {
  kind?: string;
  svg?: string;
  /** The name of an icon, or its drawing. */
  icon?: string;
}

/** Changes what a scene shows, in its data and on every card that shows it. */
function show(
  page: Page,
  id: string,
  change: (visual: Visual & { model3d?: object }) => object | null,
  kit?: string | null,
  place?: number,
): Applied {
  const at = indexOf(page.data, id);
  if (at < 0) return 'no_scene';
  const was = (page.data.scenes[at]!.visual as object | undefined) ?? null;
  // `change` gets a copy, so `was` stays as it was for the comparison in `write` and for the
  // inverse.
  const visual = change({ ...was }) as Visual | null;
  const kitWas = page.root.getAttribute(KIT_ATTR);
  // Undefined leaves the kit mark alone, null takes it off. The inverse names the old mark only
  // when it differs.
  const isKitNew = kit !== undefined && kit !== kitWas;
  const applied = write(page, `scenes.${at}.visual`, visual, place, (where) => ({
    t: 'visual',
    id,
    visual: was,
    ...where,
    ...(isKitNew && { kit: kitWas }),
  }));
  if (!applied.length) return applied;
  const markup = markupOfVisual(visual);
  for (const el of showing(page, ART_ATTR, id)) if (el.innerHTML !== markup) el.innerHTML = markup;
  if (kit === null) page.root.removeAttribute(KIT_ATTR);
  else if (kit) page.root.setAttribute(KIT_ATTR, kit);
  return applied;
}

/** The data may hold a drawing as somebody else has spelled it. On a card stands only what is harmless. */
function markupOfVisual(visual: Visual | null): string {
  // With a `<` the icon is a drawing, which is cleaned again here. A mere name falls through to
  // `svg`, and without one the markup is empty.
  if (visual?.kind === 'icon' && visual.icon?.includes('<')) {
    const body = cleanIconBody(visual.icon);
    return body ? `<svg viewBox="0 0 24 24" fill="none" stroke="currentColor">${body}</svg>` : '';
  }
  return cleanArtSvg(visual?.svg) ?? '';
}

/** Sets a value of the data, or takes it away. `back` gets the place to which a value that is gone must return. */
function write(
  page: Page,
  path: string,
  value: unknown,
  place: number | undefined,
  back: (at: { place?: number }) => MotionOp,
): MotionOp[] | 'bad_value' {
  const was = getAt(page.data, path);
  // Missing and null count as equal, so taking away what isn't there changes nothing and gives no
  // inverse.
  if (JSON.stringify(was ?? null) === JSON.stringify(value ?? null)) return [];
  const isGone = value === null || value === undefined;
  // Asked before the value is set, because a value that is gone has no place any more.
  const wasAt = placeAt(page.data, path);
  // The clone keeps later changes to the data from reaching into the caller's operation.
  if (!setAt(page.data, path, isGone ? null : structuredClone(value), place)) return 'bad_value';
  return [back(isGone ? { place: wasAt } : {})];
}

/** The cards name the texts of a scene by its place in the data, which has changed from this one on. */
function shiftPaths({ root }: Page, from: number, by: 1 | -1): void {
  for (const card of cardsOf(root)) {
    for (const el of [card, ...card.querySelectorAll(`[${TEXT_ATTR}]`)]) {
      // With `from` 2 and `by` 1, `scenes.2.title` becomes `scenes.3.title` while `scenes.1.title`
      // stays. Paths of the director don't match and are left alone.
      const [, index, field] = /^scenes\.(\d+)\.(.*)$/.exec(el.getAttribute(TEXT_ATTR) ?? '') ?? [];
      if (index && Number(index) >= from) el.setAttribute(TEXT_ATTR, `scenes.${Number(index) + by}.${field}`);
    }
  }
}

/** A field of a scene but its id, a text of the director, or a text of the whole explainer. */
function isFieldPath(data: MotionData, path: unknown): path is string {
  if (typeof path !== 'string') return false;
  const [, index, field] = /^scenes\.(\d+)\.(.+)$/.exec(path) ?? [];
  // `index` is a string, so `0` passes the check too. The id is locked because cards and
  // operations find their scene by it.
  if (index) return Number(index) < data.scenes.length && field !== 'id';
  return /^director\.acts\.\d+\.T\.[\w$]+$/.test(path) || path === 'title';
}

function showing({ root }: Page, attribute: string, value: string): NodeListOf<Element> {
  return root.querySelectorAll(`[${attribute}=${quotedForSelector(value)}]`);
}

function indexOf(data: MotionData, id: string): number {
  return data.scenes.findIndex((scene) => scene?.id === id);
}

/** The id of the card behind this one. */
function idBehind(root: HTMLElement, card: HTMLElement): string | null {
  // In the order of the cards on the page, not of the data; null for the last one.
  const cards = cardsOf(root);
  return cards[cards.indexOf(card) + 1]?.getAttribute(SCENE_ATTR) ?? null;
}
