// What a form's answers are called, and what is added where several have the same title: only as much as it takes to tell
// them apart.
import { isMainPageName, segmentsOf } from '#shared/files/drive-path.ts';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import type { Translate } from '../../core/words/translate.ts';
import { isId } from '../../drive/files/readable-names.ts';
import { titleFromFileName } from '../../drive/model/page-names.ts';

export interface DashboardNaming {
  base: string;
  /** What could tell it from others of that title, the best first. */
  quals: string[];
}

export const LABEL_SEPARATOR = ' · ';

export function nameDashboard(record: DatasetSummary, location: string, t: Translate): DashboardNaming {
  const { fileName, filePath, title, name } = record.sourcePage ?? {};
  const stem = prettyLabel(named(fileName, fileStemOf(filePath)));
  const page = prettyLabel(named(title, name, stem));
  const base = named(record.name) || page || location || t('workspaceHub.submissions.untitled');
  const quals: string[] = [];
  for (const candidate of [location, page, stem, `#${record.id.slice(0, 6)}`]) {
    const key = normLabel(candidate);
    const isKnown = quals.some((kept) => normLabel(kept) === key);
    if (key && !isKnown && !saysAlready(base, candidate)) quals.push(candidate);
  }
  return { base, quals };
}

/** For each naming what stands beside its title; empty where the title is enough. */
export function resolveQualifiers(namings: readonly DashboardNaming[]): string[] {
  const added = namings.map(() => '');
  const rungs = Math.max(0, ...namings.map(({ quals }) => quals.length));
  for (let pass = 0; pass < rungs; pass++) {
    let hasGrown = false;
    for (const alike of sameLabels(namings, added)) {
      const rung = firstDifference(namings, alike, rungs);
      for (const at of alike) {
        const { base, quals } = namings[at]!;
        const candidate = quals[rung];
        if (!candidate || saysAlready(`${base} ${added[at]}`, candidate)) continue;
        added[at] = added[at] ? added[at] + LABEL_SEPARATOR + candidate : candidate;
        hasGrown = true;
      }
    }
    if (!hasGrown) break;
  }
  return added;
}

/** The first that reads like a name that a person gave; empty when none does. */
export function named(...names: (string | null | undefined)[]): string {
  const isName = (name: string) =>
    name !== '' && !/^index$/i.test(name) && !isId(name) && !isMainPageName(name);
  return names.map((name) => name?.trim() ?? '').find(isName) ?? '';
}

/** A main page is known by its folder. */
export function fileStemOf(path: string | null | undefined): string {
  const segments = segmentsOf(path ?? '').slice(1);
  const leaf = segments.pop() ?? '';
  return isMainPageName(leaf) ? (segments.pop() ?? '') : leaf.replace(/\.[a-z\d]+$/i, '');
}

function prettyLabel(label: string): string {
  return titleFromFileName(label.replace(/\.html?$/i, ''));
}

function normLabel(label: string): string {
  return label
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[\s\-_.]+/g, ' ')
    .trim();
}

function saysAlready(text: string, label: string): boolean {
  return ` ${normLabel(text)} `.includes(` ${normLabel(label)} `);
}

/** The places of namings that read the same so far, in groups of two and more. */
function sameLabels(namings: readonly DashboardNaming[], added: readonly string[]): number[][] {
  const groups = new Map<string, number[]>();
  for (const [at, { base }] of namings.entries()) {
    const label = (base + LABEL_SEPARATOR + added[at]).toLowerCase();
    groups.set(label, [...(groups.get(label) ?? []), at]);
  }
  return [...groups.values()].filter((group) => group.length > 1);
}

/** Past the last rung when they differ nowhere. */
function firstDifference(namings: readonly DashboardNaming[], alike: readonly number[], rungs: number): number {
  let rung = 0;
  while (rung < rungs) {
    const candidates = new Set(alike.map((at) => (namings[at]!.quals[rung] ?? '').toLowerCase()));
    if (candidates.size > 1) break;
    rung++;
  }
  return rung;
}
