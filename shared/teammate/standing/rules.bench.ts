// Judging a person's whole disk by their standing rules, as a preview does. The reference matches the same names with plain texts.
import type { Measure } from '../../measure.ts';
import type { FolderRule } from '../records/folder-rule.ts';
import type { EngineRule } from './engine-records.ts';
import { TOPICS } from './topics.ts';
import { judgeBy, type RuledFile } from './verdict.ts';

const FILES = 20_000;
const RULES = 50;
const WORDS = ['Invoice', 'Lease', 'Holiday photo', 'Salary', 'Meeting notes', 'Contract', 'Tax form', 'Scan'];

const folders = Array.from(
  { length: 20 },
  (_, at): FolderRule => ({
    path: `/home/ada/Folder ${at}`,
    name: `Folder ${at}`,
    mode: 'ask',
    audience: 'team',
    workspaceIds: ['studio'],
    indexed: 0,
    total: 0,
    indexing: false,
    lastIndexedAt: null,
    error: null,
  }),
);

const rules = Array.from(
  { length: RULES },
  (_, at): EngineRule => ({
    id: `r${at}`,
    effect: at % 3 === 0 ? 'hold' : 'auto',
    words: '',
    topics: at % 2 ? [TOPICS[at % TOPICS.length]!] : [],
    families: [],
    folders: at % 4 ? [] : [folders[at % folders.length]!.path],
    fileTypes: [],
    keywords: at % 5 ? ['budget'] : [],
    people: [],
    scope: { kind: 'people', ids: ['ben', `person${at}`] },
    source: 'said',
    enabled: true,
    createdAt: 0,
  }),
);

/** Other names each time: what was read of one is kept. */
const files = (round: number) =>
  Array.from({ length: FILES }, (_, at): RuledFile => {
    const name = `${WORDS[at % WORDS.length]} ${round} ${at}.pdf`;
    const family = at % 8 === 0 ? 'invoice' : null;
    const path = `${folders[at % folders.length]!.path}/${name}`;
    return { path, name, kind: 'pdf', family, isPrivate: false, confidence: 1, cameFromOthers: false };
  });

function timed(work: (files: RuledFile[]) => void): number {
  const times = [0, 1, 2].map((round) => {
    const all = files(round);
    const began = performance.now();
    work(all);
    return performance.now() - began;
  });
  return times.sort((a, b) => a - b)[1]!;
}

export const measures: Measure[] = [
  {
    name: '20,000 files are judged by 50 rules, ms',
    run: async () => ({
      ours: timed((all) => {
        const judge = judgeBy({ deviceId: 'mac', folders, rules });
        const ask = {
          requesterId: 'ben',
          workspaceId: 'studio',
          scope: 'person',
          autoSendAllowed: true,
        } as const;
        for (const file of all) judge(file, ask);
      }),
      reference: timed((all) => {
        for (const { name } of all) for (const { id } of rules) name.toLowerCase().includes(id);
      }),
      aim: { under: 1000 },
    }),
  },
];
