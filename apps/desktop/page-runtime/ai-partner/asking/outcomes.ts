/** Which elements the person takes, and which they pass over: those are not offered again near the place. */
import { type DocAutocompleteOutcome, WRITER_ROUTES, type WriterAsk } from '#shared/page/making/writer-ask.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { firstHash } from '#shared/text/content-hash.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { textOf } from '../reading/page-entries.ts';
import { post } from './ai-fetch.ts';
import { headingAt } from './context-record.ts';
import type { Autocomplete, CaretSpot } from './state.ts';

const MOST_DECLINED = 8;

/** The kinds of elements that a suggestion offers. */
export function offeredKinds(text: string): string[] {
  const kinds = parseSuggestion(text, true).flatMap(({ kind, special }) =>
    kind === 'table' ? ['table'] : special ? [special.kind] : [],
  );
  return [...new Set(kinds)];
}

export function reportOutcome(
  partner: Autocomplete,
  kinds: readonly string[],
  outcome: DocAutocompleteOutcome['outcome'],
): void {
  const { ctx } = partner.state;
  if (!ctx) return;
  for (const kind of kinds) {
    const report: DocAutocompleteOutcome = {
      contextId: ctx.id,
      kind,
      outcome,
      section: sectionOf(ctx.headingEl),
    };
    post(partner, WRITER_ROUTES.outcome, report).catch((error) =>
      frameLog.debug('[doc-ac] outcome report failed:', String(error).slice(0, 80)),
    );
  }
}

/** Of the suggestion on screen, or one that just was. Who dismisses a kind doesn't want it on this page; who types on, not in this section. */
export function noteDeclined(
  partner: Autocomplete,
  how: 'dismissed' | 'typed-past',
  ghost = partner.state.ghost,
): void {
  const { ctx, declined } = partner.state;
  const kinds = ghost?.source === 'model' ? offeredKinds(ghost.text) : [];
  if (!kinds.length) return;
  const page = partner.host.pagePath();
  const key = how === 'dismissed' ? pageKey(page) : sectionKey(page, ctx?.headingEl ?? null);
  declined.set(key, new Set([...(declined.get(key) ?? []), ...kinds]));
  reportOutcome(partner, kinds, how === 'dismissed' ? 'dismissed' : 'passed');
}

/** What was passed over near the caret. */
export function declinedAt({ state, host }: Autocomplete, spot: CaretSpot): NonNullable<WriterAsk['declined']> {
  const page = host.pagePath();
  const keys = [pageKey(page), sectionKey(page, headingAt(spot.entries, spot.idx))];
  const kinds = new Set(keys.flatMap((key) => [...(state.declined.get(key) ?? [])]));
  return [...kinds].slice(-MOST_DECLINED).map((kind) => ({ kind }));
}

/** Names a heading without saying it. */
export function sectionOf(heading: Element | null): string {
  return `s${(firstHash(heading ? textOf(heading) : '') >>> 0).toString(36)}`;
}

function pageKey(page: string): string {
  return `${page}|*`;
}

function sectionKey(page: string, heading: Element | null): string {
  return `${page}|${sectionOf(heading)}`;
}
