// Where the pages of a whole tab end. Column sections that cross the end of one are parted on the way.
import { COLUMNS_ATTR } from '#shared/documents/document-markup.ts';
import { splitColumnSection } from './column-split.ts';
import { type PagesOfText, pageEnds } from './page-ends.ts';
import type { Sheet } from './sheet-of-paper.ts';
import { measureUnits, type TextUnit } from './text-units.ts';

export function measurePages(tab: HTMLElement, sheet: Sheet): { units: TextUnit[]; pages: PagesOfText } {
  /** Sections that could not be parted where they are; then they go to the next page, and are tried once more. */
  const refused = new Map<Element, number>();
  for (;;) {
    const units = measureUnits(tab);
    for (const unit of units) {
      if (unit.el.hasAttribute(COLUMNS_ATTR)) unit.parts = PARTS[refused.get(unit.el) ?? 0];
    }
    const pages = pageEnds(units, sheet.top, sheet.room);
    if (!pages.parted) return { units, pages };
    const section = units[pages.parted.unit]!.el;
    if (!splitColumnSection(section, pages.parted.room)) refused.set(section, (refused.get(section) ?? 0) + 1);
  }
}

const PARTS = ['anywhere', 'alone'] as const;
