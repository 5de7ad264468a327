// What a computer sends from a folder with "Send without asking me", of made-up papers in many languages.
import { expect, test } from 'vitest';
import harmlessLetters from '#shared/asks/corpus/harmless-letters.json' with { type: 'json' };
import harmless from '#shared/asks/corpus/harmless-papers.json' with { type: 'json' };
import privateLetters from '#shared/asks/corpus/private-letters.json' with { type: 'json' };
import privates from '#shared/asks/corpus/private-papers.json' with { type: 'json' };
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { judgeBy, type RuledAsk } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { aboutText } from '../search/reading/file-reading.ts';
import { ruledFile } from './ruled-file.ts';

const core = { receiving: { hasCome: () => false } } as unknown as AgentCore;
const folder = {
  path: '/Files',
  mode: 'ask',
  audience: 'team',
  workspaceIds: ['team'],
  autoTeams: ['team'],
} as unknown as FolderRule;
const judge = judgeBy({ deviceId: 'here', folders: [folder], rules: [] });
const ask = {
  requesterId: 'ada',
  workspaceId: 'team',
  self: false,
  autoSendAllowed: true,
  scope: 'person',
} as RuledAsk;

/** Nothing in the name helps, and it is surely the file that was asked for. */
function goes(kind: string, text: string): boolean {
  const name = kind.startsWith('table') ? 'scan0042.csv' : 'scan0042.pdf';
  const { family, paper, sensitive } = aboutText(name, { text, whole: true });
  const { papers, isAboutPerson } = paper!;
  const file = {
    path: `/Files/${name}`,
    name,
    family,
    papers,
    isAboutPerson,
    sensitive,
    sha256: 'a',
    score: 1,
    p: 1,
  };
  return judge(ruledFile(core, file as unknown as FoundFile), ask).does === 'send';
}

function sent(corpus: Readonly<Record<string, Readonly<Record<string, string>>>>, isSent: boolean): string[] {
  return Object.entries(corpus).flatMap(([language, papers]) =>
    Object.entries(papers).flatMap(([kind, text]) =>
      goes(kind, text) === isSent ? `${language}: ${kind}` : [],
    ),
  );
}

/** It says of somebody what no word and no number gives away. */
const UNKNOWN = ['en: visa application'];

test('papers about one person wait for somebody to look at them', () => {
  expect(sent(privates, true).sort()).toEqual(UNKNOWN.toSorted());
});

const countOf = (corpus: object) => Object.values(corpus).flatMap((letters) => Object.keys(letters)).length;

test('of short letters about somebody, nine of ten wait, and most of those about orders, rooms and the server go', () => {
  expect(sent(privateLetters, true).length).toBeLessThanOrEqual(countOf(privateLetters) / 10);
  // Whoever thanks Mrs Vane for the jam is asked.
  expect(sent(harmlessLetters, false).length).toBeLessThanOrEqual(countOf(harmlessLetters) / 5);
});

test('a note waits that says little of somebody whose name is on no list; one that names them in passing goes', () => {
  const note =
    'On Saturday Nkechi Obi slept in the car again, outside the gym on Mill Road. Blankets are in the hall.';
  expect(goes('note', note)).toBe(false);
  const hall =
    'The hall is open from seven, and Nkechi Obi locks up. Parking is behind the school. The green folders and the music stands are on the shelf beside the stage. The heating takes an hour.';
  expect(goes('note', hall)).toBe(true);
});

/** Guides to tax returns and passports, the hours of clinics, and who teaches whom may be such papers: they wait. */
const IN_DOUBT = {
  guide: 'es fr de pt it nl pl ru tr id ar hi ja ko yue',
  clinic: 'es fr pt it nl pl tr ar ja zh yue en vi',
  'travel tips': 'tr hi ja vi',
  checklist: 'de',
  'table of courses': 'en',
};

test('what people send every day goes', () => {
  const waiting = Object.entries(IN_DOUBT).flatMap(([kind, all]) =>
    all.split(' ').map((language) => `${language}: ${kind}`),
  );
  expect(sent(harmless, false).sort()).toEqual(waiting.sort());
});

test('a teacher’s notes on a whole year wait, and a manual as long as these goes', () => {
  const pupils = 'Ada Ben Carl Dora Emil Finn Greta Hugo Ida Jonas'.split(' ');
  const notes = pupils.map((pupil) => `${pupil} reads well. She puts up her hand, but forgets her books.`);
  const manual = pupils.map(
    (name) => `Press the button ${name[0]} and wait for the light. Then close the lid.`,
  );
  const long = (lines: string[]) => Array(12).fill(lines.join('\n')).join('\n');
  expect([goes('notes', long(notes)), goes('manual', long(manual))]).toEqual([false, true]);
});
