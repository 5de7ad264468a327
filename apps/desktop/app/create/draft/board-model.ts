// The plan of several pages as a person puts it right: every change makes a new state, and the answer tells only what changed.

import { leafOf } from '#shared/files/drive-path.ts';
import type {
  AnsweredPage,
  AnsweredSection,
  DraftAnswer,
  DraftedPage,
  DraftedSection,
} from '#shared/service/draft.ts';

/**
 * `key` tells parts apart on the board, as headings may repeat or be empty. It isn't part of the
 * answer.
 */
export interface DraftSection {
  key: string;
  heading: string;
  content: string;
  items: readonly string[];
  media: readonly string[];
  /** By the person. */
  added?: boolean;
}

export interface DraftPage {
  path: string;
  title: string;
  label?: string;
  /** "home", or "page". */
  kind: string;
  sections: readonly DraftSection[];
  note: string;
  /** Only of a page that is changed. */
  instructions?: string;
}

/**
 * Both lists hold the same paths. Edits touch `pages` alone, and `answerOf` compares them with
 * `original` to find what changed.
 */
export interface BoardState {
  pages: readonly DraftPage[];
  /** As they were planned. */
  original: readonly DraftPage[];
}

export const NO_DRAFT: BoardState = { pages: [], original: [] };
/**
 * Texts are cut by length, while `items`, `sections` and `media` limit how many entries there are.
 */
export const LIMITS = {
  heading: 120,
  content: 600,
  item: 200,
  items: 20,
  sections: 24,
  instructions: 2000,
  title: 200,
  media: 20,
  idea: 80,
};

/**
 * A part without a heading is left out. `points` counts only where `items` is missing; an empty
 * `items` list still wins. Blank entries go before the list is cut, so they take up no room.
 */
export function sectionFrom({ heading, content, items, points, media }: DraftedSection): DraftSection | null {
  const own = textOf(heading, LIMITS.heading);
  if (!own) return null;
  return {
    key: crypto.randomUUID(),
    heading: own,
    content: textOf(content, LIMITS.content),
    items: textsOf(items ?? points, LIMITS.item).slice(0, LIMITS.items),
    media: textsOf(media, LIMITS.idea).slice(0, LIMITS.media),
  };
}

/**
 * `instructions` is set only for a page that is edited, even when its text is empty. Its presence
 * decides later whether the answer holds instructions or sections.
 */
export function pageFrom({ path, title, label, sections, edit, instructions }: DraftedPage): DraftPage {
  const own = textOf(label, LIMITS.title);
  return {
    path,
    title: textOf(title, LIMITS.title) || path,
    ...(own && { label: own }),
    kind: /^index\.html?$/i.test(leafOf(path)) ? 'home' : 'page',
    sections: (sections ?? []).flatMap((section) => sectionFrom(section) ?? []).slice(0, LIMITS.sections),
    note: '',
    ...(edit && { instructions: textOf(instructions, LIMITS.instructions) }),
  };
}

/** `drafted` is the whole plan as it is now; the same state comes back when it holds nothing new. */
export function mergeDrafted(state: BoardState, drafted: readonly DraftedPage[]): BoardState {
  const known = new Set(state.pages.map(({ path }) => path));
  // Pages are known by path alone. One that is on the board already keeps the person's changes,
  // even if the plan now describes it otherwise.
  const fresh = drafted.filter(({ path }) => !known.has(path)).map(pageFrom);
  if (fresh.length === 0) return state;
  const order = drafted.map(({ path }) => path);
  const sorted = (pages: readonly DraftPage[]) => {
    const all = [...pages, ...fresh.map((page) => structuredClone(page))];
    // Pages that the plan no longer names go behind the others in their old order. With the plan
    // b, a and the board a, c, the places are 0 for b, 1 for a and 2 + 1 = 3 for c. They are
    // worked out first, because the sort moves the pages within `all`.
    const place = new Map(
      all.map((page, at) => [page, order.includes(page.path) ? order.indexOf(page.path) : order.length + at]),
    );
    return all.sort((a, b) => place.get(a)! - place.get(b)!);
  };
  return { pages: sorted(state.pages), original: sorted(state.original) };
}

/** The changes that were made before, of those pages that are still planned as they were then. */
export function changedBefore(before: BoardState, drafted: readonly DraftedPage[]): BoardState {
  // Compared as they would be answered, because `pageFrom` gives every part a new random key and
  // whole pages would never be equal.
  const textOfPlan = (page: DraftPage) => JSON.stringify(answeredPage(page));
  const planned = new Map(drafted.map((page) => [page.path, textOfPlan(pageFrom(page))]));
  // The old plan is compared, not the person's version, so edits don't count as a difference. A
  // page missing from the new plan matches nothing and is dropped.
  const isSame = new Set(
    before.original.filter((page) => textOfPlan(page) === planned.get(page.path)).map(({ path }) => path),
  );
  const kept = (pages: readonly DraftPage[]) => pages.filter(({ path }) => isSame.has(path));
  return { pages: kept(before.pages), original: kept(before.original) };
}

export function moveSection(state: BoardState, path: string, from: number, to: number): BoardState {
  return changePage(state, path, (page) => {
    const isThere = (at: number) => Number.isInteger(at) && at >= 0 && at < page.sections.length;
    if (from === to || !isThere(from) || !isThere(to)) return page;
    const sections = [...page.sections];
    // The inner splice runs first, so `to` is the place in the finished list: moving 0 to 2 in A,
    // B, C leaves B, C and gives B, C, A.
    sections.splice(to, 0, ...sections.splice(from, 1));
    return { ...page, sections };
  });
}

export function addSection(
  state: BoardState,
  path: string,
  after: number,
  heading = '',
): { state: BoardState; key: string | null } {
  const page = state.pages.find((one) => one.path === path);
  if (!page || page.sections.length >= LIMITS.sections) return { state, key: null };
  const key = crypto.randomUUID();
  // -1 puts the part first. With three parts, 0 gives place 1 and 99 gives place 3, the end.
  const at = Math.min(page.sections.length, Math.max(0, after + 1));
  const section = {
    key,
    heading: heading.slice(0, LIMITS.heading),
    content: '',
    items: [],
    media: [],
    added: true,
  };
  const sections = page.sections.toSpliced(at, 0, section);
  return { state: changePage(state, path, (one) => ({ ...one, sections })), key };
}

/**
 * A field left undefined stays as it is; an empty text clears it. Nothing is trimmed here.
 */
export function editSection(
  state: BoardState,
  path: string,
  key: string,
  { heading, content }: { heading?: string; content?: string },
): BoardState {
  return changeSection(state, path, key, (section) => ({
    ...section,
    ...(heading !== undefined && { heading: heading.slice(0, LIMITS.heading) }),
    ...(content !== undefined && { content: content.slice(0, LIMITS.content) }),
  }));
}

/**
 * Blank items are kept on the board; the answer and the counts pass over them.
 */
export function setItems(state: BoardState, path: string, key: string, items: readonly string[]): BoardState {
  const kept = items.slice(0, LIMITS.items).map((item) => item.slice(0, LIMITS.item));
  return changeSection(state, path, key, (section) => ({ ...section, items: kept }));
}

export function removeSection(state: BoardState, path: string, key: string): BoardState {
  return changePage(state, path, (page) => ({
    ...page,
    sections: page.sections.filter((section) => section.key !== key),
  }));
}

/**
 * Texts are stored as given and trimmed only in the answer. Setting `instructions` on a page that
 * had none makes the answer leave out its sections.
 */
export function editPage(
  state: BoardState,
  path: string,
  change: Partial<Pick<DraftPage, 'note' | 'instructions'>>,
): BoardState {
  return changePage(state, path, (page) => ({ ...page, ...change }));
}

/**
 * Compares contents, not whether something was touched, so a part moved away and back counts as no
 * change. A changed page is sent whole. With no changed page the plan is approved.
 */
export function answerOf({ pages, original }: BoardState): DraftAnswer {
  const changed = pages.flatMap((page) => {
    const answer = answeredPage(page);
    const before = original.find(({ path }) => path === page.path);
    return before && JSON.stringify(answeredPage(before)) === JSON.stringify(answer) ? [] : [answer];
  });
  return changed.length > 0 ? { pages: changed } : { approve: true };
}

/**
 * Without a path it counts all pages. Empty parts count as parts, but blank items don't count as
 * items.
 */
export function counts(
  { pages }: BoardState,
  path?: string,
): { parts: number; items: number; pictures: number } {
  const sections = pages
    .filter((page) => path === undefined || page.path === path)
    .flatMap((page) => page.sections);
  return {
    parts: sections.length,
    items: sections.flatMap(({ items }) => items).filter((item) => item.trim()).length,
    pictures: sections.flatMap(({ media }) => media).length,
  };
}

/**
 * `answerOf` and `changedBefore` compare this as JSON text, so the order of the fields must be the
 * same for every page. A blank note is left out and so makes no difference.
 */
function answeredPage({ path, sections, instructions, note }: DraftPage): AnsweredPage {
  return {
    path,
    ...(instructions === undefined
      ? { sections: sections.filter((section) => !isUntouched(section)).map(answeredSection) }
      : { instructions: instructions.trim() }),
    ...(note.trim() && { note: note.trim() }),
  };
}

function answeredSection({ heading, content, items, media }: DraftSection): AnsweredSection {
  return { heading, content, items: items.filter((item) => item.trim()), media: [...media] };
}

/** A part that was added and left empty says nothing. */
function isUntouched({ added, heading, content, items }: DraftSection): boolean {
  // Pictures needn't be looked at: an added part begins without them, and the edits here don't
  // give it any. A planned part is never untouched, even when emptied, so that change is still
  // told.
  return Boolean(added) && ![heading, content, ...items].some((text) => text.trim());
}

/**
 * Gives back the same state when no page became another object, so callers can tell by identity
 * that nothing happened. `change` must therefore return the page itself when it does nothing, as
 * `moveSection` does.
 */
function changePage(state: BoardState, path: string, change: (page: DraftPage) => DraftPage): BoardState {
  const pages = state.pages.map((page) => (page.path === path ? change(page) : page));
  return pages.every((page, at) => page === state.pages[at]) ? state : { ...state, pages };
}

function changeSection(
  state: BoardState,
  path: string,
  key: string,
  change: (section: DraftSection) => DraftSection,
): BoardState {
  return changePage(state, path, (page) => ({
    ...page,
    sections: page.sections.map((section) => (section.key === key ? change(section) : section)),
  }));
}

/**
 * The values come from a plan whose types aren't relied on: a number becomes its text, and
 * anything else that isn't text becomes empty.
 */
function textOf(value: unknown, most: number): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim().slice(0, most) : '';
}

/**
 * Anything but a list gives an empty list.
 */
function textsOf(value: unknown, most: number): string[] {
  return (Array.isArray(value) ? value : []).map((text) => textOf(text, most)).filter(Boolean);
}
