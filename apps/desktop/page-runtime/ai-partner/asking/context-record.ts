/**
 * What the writer is told of the page before it is asked. One such context serves many asks: as long as the person stays in
 * the section, near where it was made, and the title says the same.
 */
import { WRITER_ROUTES, type WriterContextInput } from '#shared/page/making/writer-ask.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { asksThisComputer } from '../ai-connection.ts';
import { docAroundCaret } from '../reading/context-window.ts';
import { deckText } from '../reading/deck-text.ts';
import { entriesOf, joinEntries, type PageEntry, textOf } from '../reading/page-entries.ts';
import { post } from './ai-fetch.ts';
import { isWritten } from './before-text.ts';
import { here, rootOf } from './caret-spot.ts';
import { idle } from './idle.ts';
import type { Autocomplete, AutocompleteContext, CaretSpot } from './state.ts';

export const CTX_MAX_AGE_MS = 120_000;
export const CTX_STALE_OK_MS = 600_000;
export const CTX_REACH_CHARS = 3000;
export const BACKOFF_MS = 30_000;
/** After so long, a model that is still starting is asked again. */
const STARTING_MS = 3000;
/** A document with less in it is young: each finished line says much about the rest. */
const YOUNG_CHARS = 600;
const YOUNG_BLOCKS = 12;
const READ_AT_ONCE = 200;

/** Null without a page. */
export function ensureContext(
  partner: Autocomplete,
  spot: CaretSpot,
): AutocompleteContext | Promise<AutocompleteContext | null> | null {
  const { state, host } = partner;
  const page = host.pagePath();
  if (!page) return null;
  const place = placeOf(spot);
  const { ctx } = state;
  const age = Date.now() - (ctx?.at ?? 0);
  if (ctx && serves(ctx, page, spot, place) && age < CTX_STALE_OK_MS) {
    if (age >= CTX_MAX_AGE_MS && !state.ctxPending) {
      frameLog.debug('[doc-ac] context: serving stale, rebuilding', Math.round(age / 1000));
      void build(partner, page, spot, place);
    }
    return ctx;
  }
  return state.ctxPending ?? build(partner, page, spot, place);
}

/** The person has come to another section, or has said more in a document that was just begun. */
export function prefetchSection(partner: Autocomplete): void {
  const { state, host } = partner;
  if (state.ctxPending) return;
  const spot = here(partner, true);
  const entry = spot?.entries[spot.idx];
  if (!spot || !entry || entry.heading) return;
  const { headingEl, young } = placeOf(spot);
  const { ctx } = state;
  if (!young && !(headingEl && textOf(headingEl))) return;
  const isKnown = ctx?.page === host.pagePath() && ctx.headingEl === headingEl;
  if (isKnown && Date.now() - ctx.at < CTX_MAX_AGE_MS && (ctx.young === undefined || ctx.young === young))
    return;
  frameLog.debug('[doc-ac] context: prefetch for a new section, or a document just begun that said more');
  void ensureContext(partner, spot);
}

/** Whether what was told of the page around a block still serves at the caret. */
export function withinReach(
  { entries, idx }: { entries: readonly PageEntry[]; idx: number },
  blockEl: Element | null,
): boolean {
  if (!blockEl || idx < 0) return true;
  const at = entries.findIndex(({ el }) => el === blockEl);
  if (at < 0) return !blockEl.isConnected;
  let between = 0;
  for (const { line } of entries.slice(Math.min(at, idx), Math.max(at, idx))) {
    between += line.length + 2;
    if (between > CTX_REACH_CHARS) return false;
  }
  return true;
}

/** The heading that a place belongs to. */
export function headingAt(entries: readonly PageEntry[], idx: number): HTMLElement | null {
  for (let at = idx; at >= 0; at--) if (entries[at]!.heading) return entries[at]!.el;
  return null;
}

interface Place {
  entries: readonly PageEntry[];
  idx: number;
  headingEl: HTMLElement | null;
  title: string;
  /** What a young document says so far, without the line that is being written. */
  young?: string;
}

function placeOf(spot: CaretSpot): Place {
  const entries = spot.cell ? entriesOf(rootOf(spot)) : spot.entries;
  const idx = spot.cell ? entries.findIndex(({ el }) => el.contains(spot.block)) : spot.idx;
  const isDeck = spot.surface === 'deck';
  const titleEl = isDeck
    ? document.querySelector('[data-lumivex-slide] :is(h1, h2)')
    : entries.find(({ heading }) => heading)?.el;
  const title = (titleEl && textOf(titleEl)) || document.title;
  const young = isDeck ? undefined : youngText(entries, idx);
  return { entries, idx, headingEl: headingAt(entries, idx), title, ...(young === undefined ? {} : { young }) };
}

function youngText(entries: readonly PageEntry[], idx: number): string | undefined {
  if (entries.length > YOUNG_BLOCKS) return undefined;
  const text = joinEntries(entries.filter((entry, at) => at !== idx && isWritten(entry)));
  return text.length > YOUNG_CHARS ? undefined : text;
}

function serves(ctx: AutocompleteContext, page: string, { cell }: CaretSpot, place: Place): boolean {
  const { headingEl, title, young, entries, idx } = place;
  const isFirstHeading = entries[idx]?.heading && !headingAt(entries, idx - 1);
  return (
    ctx.page === page &&
    ctx.headingEl === headingEl &&
    (ctx.title === undefined || ctx.title === title || isFirstHeading === true) &&
    (ctx.young === undefined || ctx.young === young) &&
    (cell !== undefined || withinReach(place, ctx.blockEl))
  );
}

function build(
  partner: Autocomplete,
  page: string,
  spot: CaretSpot,
  place: Place,
): Promise<AutocompleteContext | null> {
  const { state } = partner;
  const pending = make(partner, page, spot, place)
    .catch(() => null)
    .then((made) => {
      if (state.ctxPending === pending) state.ctxPending = null;
      if (made) state.ctx = made;
      // Whoever can't take the page now won't be sent it again with each pause.
      else state.backoffUntil = Date.now() + (asksThisComputer() ? STARTING_MS : BACKOFF_MS);
      return made;
    });
  state.ctxPending = pending;
  return pending;
}

async function make(
  partner: Autocomplete,
  page: string,
  spot: CaretSpot,
  { entries, idx, headingEl, title, young }: Place,
): Promise<AutocompleteContext | null> {
  const block = entries[idx]?.line ?? spot.before + spot.after;
  const prev = entries[idx - 1]?.line ?? '';
  const text = spot.surface === 'deck' ? deckText(document).text : await pageText(entries);
  const input: WriterContextInput = {
    pagePath: page,
    kind: spot.surface,
    title,
    block,
    prev,
    heading: headingEl ? textOf(headingEl) : '',
    doc: docAroundCaret(text, block, undefined, prev),
  };
  const answer = await post(partner, WRITER_ROUTES.context, input);
  const { contextId } = (answer.ok ? await answer.json() : {}) as { contextId?: unknown };
  if (typeof contextId !== 'string' || !contextId) return null;
  const record = { id: contextId, page, headingEl, blockEl: spot.block, title, at: Date.now() };
  return young === undefined ? record : { ...record, young };
}

/** A long page is read bit by bit, so that no letter waits for it. */
async function pageText(entries: readonly PageEntry[]): Promise<string> {
  const read: PageEntry[] = [];
  for (const [at, entry] of entries.entries()) {
    if (at && at % READ_AT_ONCE === 0) await idle();
    read.push({ ...entry });
  }
  return joinEntries(read);
}
