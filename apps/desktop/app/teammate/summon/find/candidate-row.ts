import type { FindRow, WhyEntry } from '#shared/asks/records/find-row.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';

const ARTICLE = /^(?:an?|the) /i;

/** A file that a computer has offered, as a row that can be asked about. */
export function candidateFindRow(candidate: OfferCandidate): FindRow {
  const { ref, name, folder, kind, modifiedAt, snippet, score, why = [], durS } = candidate;
  const look = lookOf(why);
  return {
    ref,
    name,
    folder,
    kind,
    modifiedAt,
    snippet,
    score,
    why: why.map(({ k, terms }) => ({ k, ...(terms && { terms }) })),
    ...(Object.keys(look).length > 0 && { look }),
    ...(durS && { durS }),
  };
}

function lookOf(why: readonly WhyEntry[]): NonNullable<FindRow['look']> {
  const look: NonNullable<FindRow['look']> = {};
  for (const { k, labels = [], n, date } of why) {
    if (k === 'shows') look.tags = [...(look.tags ?? []), ...labels.map((label) => label.replace(ARTICLE, ''))];
    // How many there are is known, not who they are.
    else if (k === 'people' && n !== undefined) look.people = Array.from({ length: n }, () => '');
    else if (k === 'taken' && date) look.takenAt = date;
    else if (k === 'screenshot') look.screenshot = true;
  }
  return look;
}
