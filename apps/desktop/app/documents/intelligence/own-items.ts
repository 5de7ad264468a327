// What the program itself has found about the open page, beside the proposals of the service, and how all of it is ordered.

import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { oneLine } from '#shared/text/one-line.ts';

/** Translates into the language of the page. */
export type PageWords = (key: string) => string;

export interface ArrangedItems {
  issues: PageIntelItem[];
  links: PageIntelItem[];
  changes: PageIntelItem[];
  looks: PageIntelItem[];
}

/**
 * The order of the tests decides: an issue stays an issue whatever change it carries, and a link
 * found by the "look" job goes to the links. Each item lands in exactly one list.
 */
export function arrange(items: readonly PageIntelItem[]): ArrangedItems {
  const arranged: ArrangedItems = { issues: [], links: [], changes: [], looks: [] };
  for (const item of items) {
    if (item.type === 'issue') arranged.issues.push(item);
    else if (item.change?.kind === 'link') arranged.links.push(item);
    else if (item.job === 'look') arranged.looks.push(item);
    else arranged.changes.push(item);
  }
  // The sort is stable, so issues of equal severity keep the order in which they came in. It works
  // on the new array and leaves the caller's list alone.
  arranged.issues.sort((a, b) => rankOf(a) - rankOf(b));
  return arranged;
}

export interface PageCheck {
  jobId: string;
  /** The kinds of problem. */
  classes: string[];
  canFix: boolean;
}

/** Kinds of problem that have a sentence of their own. */
const CHECK_WHY = new Set(['blank', 'broken-script', 'missing-image', 'overflow', 'contrast']);

/**
 * Makes one issue for each class. The id is built from the job and the position, so job "Job_42"
 * gives "pv-job42-0" for its first class; the same check gives the same ids again, and items that
 * were settled by id stay hidden.
 */
export function pageCheckItems({ jobId, classes, canFix }: PageCheck, tp: PageWords): PageIntelItem[] {
  const tag =
    jobId
      .replace(/[^a-z\d]/gi, '')
      .toLowerCase()
      .slice(0, 12) || 'job';
  return classes.map((name, at) => {
    const title = tp(`pageVerify.class.${name}`);
    return {
      id: `pv-${tag}-${at}`,
      job: 'page-check',
      type: 'issue',
      title,
      severity: 'high',
      detail: tp(CHECK_WHY.has(name) ? `pageIntel.check.why.${name}` : 'pageIntel.check.found'),
      category: name.replace(/[^a-z-]/g, '-').slice(0, 24),
      ...(canFix && { change: { kind: 'ai-edit', prompt: title } }),
    };
  });
}

export interface PageErrors {
  lines: readonly string[];
  /** Of what didn't load. */
  urls: readonly string[];
  canFix: boolean;
}

/**
 * Makes one issue for each kind of error. Failed addresses go along with the image error, ten at
 * most, and just the script error offers a change, provided that canFix is set.
 */
export function pageErrorItems({ lines, urls, canFix }: PageErrors, tp: PageWords): PageIntelItem[] {
  return lines.map((kind) => {
    const title = tp(`pageError.line.${kind}`);
    return {
      id: `pe-${kind}`,
      job: 'page-error',
      type: 'issue',
      title,
      category: `page-error-${kind}`,
      severity: kind === 'image' || kind === 'network' ? 'medium' : 'high',
      ...(kind === 'image' && urls.length && { spots: urls.slice(0, 10) }),
      ...(kind === 'script' && canFix && { change: { kind: 'ai-edit', prompt: title } }),
    };
  });
}

export interface NameProposal {
  name: string;
  path: string;
  title: string;
}

/**
 * The label loses the ending, so "Plan.html" is shown as "Plan", while the change keeps the full
 * name. The id holds path and name, so another name for the same file is a new item even after the
 * first was settled.
 */
export function nameIdeaOf(
  filePath: string,
  proposal: NameProposal | null,
  label: (name: string) => string,
): PageIntelItem | null {
  if (!proposal) return null;
  const { name, path, title } = proposal;
  return {
    id: `name:${filePath}:${name}`,
    job: 'name',
    type: 'change',
    title: label(name.replace(/\.html?$/i, '')),
    change: { kind: 'rename', path, name, title, prompt: '' },
  };
}

/** The document's tabs on which an item shows, each once; none for a document of one tab. */
export function spotTabs(page: Document, spots: readonly string[]): { n: number; title: string }[] {
  const tabs = [...page.querySelectorAll('[data-lx-doc-tab]')];
  if (tabs.length < 2) return [];
  // Words are escaped and joined by any white space, so "9 EUR" is also found where a line break
  // parts it. A blank spot gives null, since an empty pattern would match the first tab.
  const patterns = spots.map((spot) => {
    const words = spot.trim().split(/\s+/).filter(Boolean);
    return words.length
      ? new RegExp(words.map((word) => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')).join('\\s+'))
      : null;
  });
  // Each spot counts for the first tab that contains it. The set merges spots that share a tab:
  // two spots in the second tab leave just index 1, which comes out as n 2. A spot that isn't
  // found adds -1, which fits no tab.
  const found = new Set(
    patterns.map((pattern) => (pattern ? tabs.findIndex((tab) => pattern.test(tab.textContent ?? '')) : -1)),
  );
  return tabs.flatMap((tab, at) =>
    found.has(at) ? { n: at + 1, title: oneLine(tab.getAttribute('data-lx-doc-tab-title') ?? '') } : [],
  );
}

export function chipFacts(items: readonly PageIntelItem[]): {
  issues: number;
  ideas: number;
  serious: boolean;
} {
  // Whatever isn't an issue counts as an idea, links and the name included, so the two numbers add
  // up to the length of the list.
  const issues = items.filter(({ type }) => type === 'issue');
  return {
    issues: issues.length,
    ideas: items.length - issues.length,
    serious: issues.some(({ severity }) => severity === 'high'),
  };
}

/** What is counted about a row; never its words. */
export function rowProps({
  type,
  job,
  category,
  severity,
  change,
  scope,
}: PageIntelItem): Record<string, string> {
  // For the program's own findings the job stands in as the category, so the class of problem or
  // kind of error isn't counted.
  const isOwn = job === 'page-check' || job === 'page-error';
  return {
    kind: type,
    job,
    ...((isOwn || category) && { category: isOwn ? job : category! }),
    ...(type === 'issue' && { severity: severity ?? 'medium' }),
    change: change?.kind ?? 'none',
    scope: scope?.kind ?? 'page',
  };
}

const RANKS = { high: 0, medium: 1, low: 2 };

/**
 * An issue without a severity ranks as medium, between high and low.
 */
function rankOf({ severity = 'medium' }: PageIntelItem): number {
  return RANKS[severity];
}
