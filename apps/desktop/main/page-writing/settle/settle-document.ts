// After an edit, what depends on it follows: formulas, their charts, and the other places of linked values. Passes go on
// until one changes nothing.
import { type Propagated, propagateLinkedValues } from '../../documents/propagate-linked-values.ts';
import { carryFormulas } from './carried-formulas.ts';
import { takeNewCellTexts } from './new-cell-texts.ts';
import { type PageRecalculation, recalcDocHtml } from './recalc-page.ts';

export interface SettleResult {
  html: string;
  updatedPlaces: number;
  translated: number;
  recalculatedCells: number;
  /** Formulas that show one, after the last pass. */
  errors: number;
  charts: number;
  failed: number;
}

export interface SettleSteps {
  propagate: (before: string, after: string) => Promise<Propagated>;
  recalc: (html: string) => PageRecalculation | Promise<PageRecalculation>;
}

const MAX_ROUNDS = 4;

export async function settleDocument(before: string, after: string, steps: SettleSteps): Promise<SettleResult> {
  const result: SettleResult = {
    html: after,
    updatedPlaces: 0,
    translated: 0,
    recalculatedCells: 0,
    errors: 0,
    charts: 0,
    failed: 0,
  };
  if (!/data-lx-(?:grid|var|pair)/i.test(after)) return result;
  result.html = carryFormulas(before, after);
  const updated = new Set<string>();
  const translated = new Set<string>();
  let earlier = before;
  // What a pass writes into formatted cells is only shown so: the numbers behind it stay in full.
  let shown = before;
  for (let round = 0; round < MAX_ROUNDS; round++) {
    const carried = await steps.propagate(earlier, result.html);
    for (const key of carried.updatedKeys) updated.add(key);
    for (const key of carried.translatedKeys) translated.add(key);
    result.failed += carried.failed;
    const worked = await steps.recalc(takeNewCellTexts(shown, carried.html));
    result.recalculatedCells += worked.changedCells;
    result.charts += worked.charts ?? 0;
    result.errors = worked.errors;
    result.html = worked.html;
    if (worked.html === carried.html) break;
    earlier = carried.html;
    shown = worked.html;
  }
  return { ...result, updatedPlaces: updated.size, translated: translated.size };
}

/** Never fails: what can't follow stays as the edit left it. */
export async function settleDocumentOffline(before: string, after: string): Promise<SettleResult> {
  try {
    return await settleDocument(before, after, {
      propagate: (earlier, page) => propagateLinkedValues(earlier, page, null),
      recalc(html) {
        try {
          return recalcDocHtml(html);
        } catch {
          return { html, tables: 0, changedCells: 0, errors: 0 };
        }
      },
    });
  } catch {
    return {
      html: after,
      updatedPlaces: 0,
      translated: 0,
      recalculatedCells: 0,
      errors: 0,
      charts: 0,
      failed: 0,
    };
  }
}
