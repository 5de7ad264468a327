// Sample files, the same at every start, in an order that looks like a real folder's.

import { expandTopics } from '#shared/teammate/standing/topics.ts';
import { firstHash } from '#shared/text/content-hash.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';

export interface SampleFile {
  id: string;
  title: string;
  kind: string;
  folder: string;
  topic?: string;
}

/** So many files of each topic. */
export const MIX: Readonly<Record<string, number>> = {
  invoices: 46,
  contracts: 18,
  receipts: 31,
  'tax-forms': 9,
  'bank-statements': 14,
  'w9-ein': 3,
  'salary-hr': 12,
  personal: 7,
  health: 8,
  'id-docs': 5,
  'family-photos': 64,
};

const TITLES: Readonly<Record<string, readonly [title: string, kind: string][]>> = {
  invoices: [
    ['Invoice May', 'pdf'],
    ['Invoice June', 'pdf'],
    ['Harbour mural, invoice', 'pdf'],
    ['Print shop invoice', 'doc'],
  ],
  contracts: [
    ['Service agreement, port', 'pdf'],
    ['Studio contract', 'doc'],
  ],
  receipts: [
    ['Receipt, oak desk', 'pdf'],
    ['Receipt, paint', 'photo'],
  ],
  'tax-forms': [['Tax form 2025', 'pdf']],
  'bank-statements': [['Statement March', 'pdf']],
  'w9-ein': [['W-9, signed', 'pdf']],
  'salary-hr': [['Payslip April', 'pdf']],
  personal: [['Letter to Mum', 'doc']],
  health: [['Lab results', 'pdf']],
  'id-docs': [['Passport', 'photo']],
  'family-photos': [
    ['By the lake', 'photo'],
    ['Birthday', 'photo'],
    ['First snow', 'photo'],
  ],
};

const FOLDER_OF: Readonly<Record<string, string>> = {
  invoices: 'Taxes',
  receipts: 'Taxes',
  'tax-forms': 'Taxes',
  'w9-ein': 'Taxes',
  contracts: 'Contracts',
  'family-photos': 'Photos',
};

export function buildCorpus(plain: number): SampleFile[] {
  const filed = Object.entries(MIX).flatMap(([topic, count]) => {
    const titles = TITLES[topic] ?? [['File', 'pdf'] as const];
    return Array.from({ length: count }, (_, index): SampleFile => {
      const [title, kind] = titles[index % titles.length]!;
      return { id: `f-${topic}-${index}`, title, kind, folder: FOLDER_OF[topic] ?? 'Documents', topic };
    });
  });
  const others = Array.from(
    { length: plain },
    (_, index): SampleFile => ({
      id: `f-plain-${index}`,
      title: `Notes ${index + 1}`,
      kind: index % 5 === 0 ? 'photo' : 'doc',
      folder: index % 2 === 0 ? 'Desktop' : 'Documents',
    }),
  );
  return [...filed, ...others].sort((a, b) => hash(a.id) - hash(b.id));
}

/** The same number for the same text. */
export function hash(text: string): number {
  return firstHash(text) >>> 0;
}

/** Anything that the draft names is enough. */
export function fileMatches(draft: Pick<RuleDraft, 'what'>, file: SampleFile): boolean {
  return checks(draft, file).some(Boolean);
}

/** A rule that sends is about files that are everything it names. */
export function countFor(draft: Pick<RuleDraft, 'what' | 'effect'>, files: readonly SampleFile[]): number {
  const { topics, folders, kinds, keywords } = draft.what;
  const named = [topics, folders, kinds, keywords].map((list) => list.length > 0);
  const isAbout = (file: SampleFile): boolean =>
    draft.effect === 'auto'
      ? named.includes(true) && checks(draft, file).every((fits, at) => fits || !named[at])
      : !named.includes(true) || fileMatches(draft, file);
  return files.filter(isAbout).length;
}

/** By its topic, folder, kind and title. */
function checks({ what }: Pick<RuleDraft, 'what'>, { topic, folder, kind, title }: SampleFile): boolean[] {
  const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
  return [
    topic !== undefined && expandTopics(what.topics).includes(topic),
    what.folders.some((name) => isSame(name, folder)),
    what.kinds.includes(kind),
    what.keywords.some((word) => title.toLowerCase().includes(word.toLowerCase())),
  ];
}
