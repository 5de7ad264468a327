// The words of a web page as a model gives them. The page's builder lays them out.
import { listIn, objectIn } from '../../values/given.ts';
import { line, prose } from './clean-text.ts';

export const WEB_SECTION_KINDS = ['text', 'cards', 'steps', 'list', 'faq'] as const;
export type WebSectionKind = (typeof WEB_SECTION_KINDS)[number];

/**
 * `sections` and `items` are counts; the others are lengths of texts.
 */
export const WEB_PAGE_LIMITS = {
  sections: 8,
  items: 8,
  itemTitle: 90,
  itemText: 400,
  text: 1200,
  heading: 90,
  title: 120,
  tagline: 200,
} as const;

export interface WebItem {
  title: string;
  text: string;
}

export interface WebSection {
  kind: WebSectionKind;
  heading: string;
  text: string;
  /** None in a "text" section. */
  items: WebItem[];
}

export interface WebPageWords {
  title: string;
  tagline: string;
  sections: WebSection[];
}

/** Null when no section is left. */
export function cleanWebPage(value: unknown): WebPageWords | null {
  const page = objectIn(value);
  const sections: WebSection[] = [];
  for (const entry of listIn(page.sections)) {
    // Only usable sections count towards the limit; reading ends once it is reached.
    if (sections.length === WEB_PAGE_LIMITS.sections) break;
    const section = readSection(objectIn(entry));
    if (section) sections.push(section);
  }
  if (sections.length === 0) return null;
  return {
    title: line(page.title, WEB_PAGE_LIMITS.title),
    tagline: line(page.tagline, WEB_PAGE_LIMITS.tagline),
    sections,
  };
}

function readSection(section: Record<string, unknown>): WebSection | undefined {
  // Items with neither title nor text are dropped before the cut, so eight usable ones can remain
  // from a longer list.
  const items = listIn(section.items)
    .map((item) => {
      // A bare string or number becomes the title of an item without text: "Fast" gives { title:
      // 'Fast', text: '' }. Null also takes this way, ends as an empty title and is filtered out.
      const { title, text } = item && typeof item === 'object' ? objectIn(item) : { title: item, text: '' };
      return { title: line(title, WEB_PAGE_LIMITS.itemTitle), text: prose(text, WEB_PAGE_LIMITS.itemText) };
    })
    .filter(({ title, text }) => title || text)
    .slice(0, WEB_PAGE_LIMITS.items);
  const text = prose(section.text, WEB_PAGE_LIMITS.text);
  const heading = line(section.heading, WEB_PAGE_LIMITS.heading);
  // A missing or unknown kind counts as "text".
  const kind = WEB_SECTION_KINDS.find((known) => known === section.kind) ?? 'text';
  // A kind made of items needs at least one. A "faq" with only a text falls through and is kept as
  // "text"; a heading alone keeps no section.
  if (kind !== 'text' && items.length > 0) return { kind, heading, text, items };
  return text || items.length > 0 ? { kind: 'text', heading, text, items: [] } : undefined;
}
