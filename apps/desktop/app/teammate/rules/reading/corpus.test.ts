// Rules as people say them, a third of them traps, with what a careful person would expect of each. Whoever writes more of them
// writes as people talk, without a look at the words that the reader knows; what is read wrongly is put right there.
//
// A line is written like "auto ben: invoices in Taxes 5/day > invoice+Taxes": the effect, for whom, what it names, and behind
// ">" the files that may go by themselves, each by its folder, its kind, the paper that it is or words of its name. "auto ?who"
// asks something before it can be kept ("?" alone: anything), "now?" is perhaps an ask for now, and "none" is no rule.

import { expect, test } from 'vitest';
import english from '#shared/asks/corpus/english.json' with { type: 'json' };
import vietnamese from '#shared/asks/corpus/vietnamese.json' with { type: 'json' };
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import { judgeBy } from '#shared/teammate/standing/verdict.ts';
import { fold } from '#shared/text/fold.ts';
import { nameBook } from '../client/name-book.ts';
import { ruleToEngine } from '../client/write-records.ts';
import { grantsFromSaid } from '../remember/said-grants.ts';
import corpus from './corpus.json' with { type: 'json' };
import { openQuestion } from './open-question.ts';
import { parseRule } from './parse-rule.ts';
import type { RuleContext, RuleDraft, RuleWho } from './rule-draft.ts';

/**
 * Both the files and the folder rules build their paths on it, so the path of a file begins with
 * that of its shared folder.
 */
const HOME = '/home/ada/';
const TEAMS = ['Studio', 'Book club'];
/**
 * A corpus file with another ending needs an entry here first: the `!` at the lookup hides a
 * missing one, and the file would have undefined as its kind.
 */
const KINDS: Readonly<Record<string, string>> = {
  pdf: 'pdf',
  docx: 'doc',
  xlsx: 'sheet',
  pptx: 'slides',
  mp4: 'video',
  jpg: 'image',
  png: 'image',
};

const named = (names: Readonly<Record<string, string>>) =>
  Object.entries(names).map(([id, name]) => ({ id, name }));

/**
 * Tags are what the part behind ">" is matched with. The folder stands in them as it is written,
 * the words of the name are folded, and "*" is borne by every file, so it chooses all of them.
 */
const files = Object.entries(corpus.files).map(([place, family]) => {
  const [folder, name] = place.split('/') as [string, string];
  const kind = KINDS[name.split('.').at(-1)!]!;
  const words = fold(name).split(/[^\p{L}\p{N}]+/u);
  return {
    path: HOME + place,
    folder,
    name,
    kind,
    family,
    tags: new Set([folder, kind, family, ...words, '*']),
  };
});
const folders = [...new Set(files.map(({ folder }) => folder))];

/**
 * The judge gets each folder in the same mode and with the same teams as the reader gets them in
 * `OWN.folderPaths`. Change one of the two, and readings and sends are tested on different ground.
 */
const SHARED = folders.map(
  (name): FolderRule => ({
    path: HOME + name,
    name,
    mode: 'ask',
    audience: 'team',
    workspaceIds: TEAMS,
    indexed: 0,
    total: 0,
    indexing: false,
    lastIndexedAt: null,
    error: null,
  }),
);

const OWN: RuleContext = {
  people: named(corpus.people),
  firms: named(corpus.firms),
  folders,
  folderPaths: folders.map((name) => ({ name, path: HOME + name, teams: TEAMS, mode: 'ask' })),
  teams: TEAMS,
  sharedTeams: 2,
};
const WITH_BEN: RuleContext = { ...OWN, you: { kind: 'people', ids: ['ben'], names: [corpus.people.ben] } };

/**
 * Ids are sorted, so a corpus line names several people in alphabetical order of their ids. People
 * without ids don't come this far, as `readingOf` stops at the open question that such a draft
 * has.
 */
function whoOf(who: RuleWho): string {
  if (who.kind === 'anyone' || who.kind === 'team') return who.kind;
  return who.ids.length > 0 ? [...who.ids].sort().join(' ') : 'firms';
}

/**
 * Writes a draft the way the corpus lines are written, so that both compare as plain strings. An
 * open question ends it early: nothing is told of files or caps then. A lock that was asked for
 * reads as "lock", even where the draft only holds.
 */
function readingOf(draft: RuleDraft): string {
  const { effect, lockAsked, who, what, dailyCap, unsure } = draft;
  const does = lockAsked ? 'lock' : effect;
  const question = openQuestion(draft);
  if (question) return `${does} ?${question}`;
  // Naming each of the folders is the same as naming none: with no topic, kind or keyword beside
  // them, the reading is "everything".
  const isAll = what.folders.length === folders.length;
  const things = [
    ...[...what.topics].sort(),
    ...[...what.kinds].sort(),
    ...what.keywords.map((word) => `"${word.toLowerCase()}"`).sort(),
    what.folders.length > 0 && !isAll && `in ${[...what.folders].sort().join(' ')}`,
  ].filter(Boolean);
  // A cap of 5 gives "5/day", while one of 20 is left out just like no cap, so no corpus line
  // should say "20/day".
  const most = dailyCap !== undefined && dailyCap !== 20 && `${dailyCap}/day`;
  const now = unsure === 'now-or-rule' && 'now?';
  return [`${does} ${whoOf(who)}:`, ...(things.length > 0 ? things : ['everything']), most, now]
    .filter(Boolean)
    .join(' ');
}

/** What goes to whom once all that can be kept of it is kept, of files of which nothing private is known. */
function sentBy(drafts: readonly RuleDraft[]): string[] {
  const book = nameBook(OWN);
  const rules = drafts
    .filter((draft) => openQuestion(draft) === null)
    .flatMap((draft, at): EngineRule[] => {
      // The ids of a team scope are replaced by the teams of this test, one of which the requests
      // below come from. A draft with grants becomes one rule for each grant, on the same device
      // that the judge is given; without grants, the rule stands alone.
      const written = ruleToEngine(draft, 'said', book);
      const scope = written.scope.kind === 'team' ? { ...written.scope, ids: TEAMS } : written.scope;
      const rule = { ...written, scope, id: `${at}`, enabled: true, createdAt: 0 };
      const grants = grantsFromSaid(draft, OWN.folderPaths!);
      return grants.length > 0
        ? grants.map((grant) => ({ ...rule, grant: { ...grant, deviceId: 'mac' } }))
        : [rule];
    });
  if (rules.length === 0) return [];
  const judge = judgeBy({ deviceId: 'mac', folders: SHARED, rules });
  // Tries each person with each file. The strings have the same form as those of `expected`, with
  // the name of the file but not its folder.
  return Object.keys(corpus.people).flatMap((requesterId) =>
    files
      .filter(
        (file) =>
          judge(
            { ...file, isPrivate: false, confidence: 1, cameFromOthers: false },
            { requesterId, workspaceId: TEAMS[0]!, scope: 'person', autoSendAllowed: true },
          ).does === 'send',
      )
      .map(({ name }) => `${requesterId} gets ${name}`),
  );
}

/** "auto ben: invoices > invoice+Taxes, receipt", one behind the other with " + " between them. */
function expected(line: string) {
  // Spaces matter: " + " parts rules, a bare "+" joins tags. From the line above come the reading
  // "auto ben: invoices" and the sets [invoice, Taxes] and [receipt]. A file may go if it bears
  // all tags of at least one set.
  const rules = line.split(' + ').map((rule) => rule.split(' > ') as [string, string?]);
  const mayGo = rules.flatMap(([reading, which]) => {
    // Only "auto" with somebody before a colon yields a recipient. "hold …" or "auto ?who" leave
    // it empty, and without a part behind ">" no file is chosen either.
    const [, who = ''] = /^auto ([^:]*):/.exec(reading) ?? [];
    const to = who === 'team' ? Object.keys(corpus.people) : who.split(' ');
    const sets = which?.split(', ').map((set) => set.split('+')) ?? [];
    const chosen = files.filter(({ tags }) => sets.some((set) => set.every((tag) => tags.has(tag))));
    return to.flatMap((id) => chosen.map(({ name }) => `${id} gets ${name}`));
  });
  return { readings: rules.map(([reading]) => reading), mayGo: new Set(mayGo) };
}

test.each([
  ['english', corpus.english, OWN, 0.95],
  ['said to Ben', corpus['said to Ben'], WITH_BEN, 0.95],
  ['vietnamese', corpus.vietnamese, OWN, 0.95],
] as const)('%s: no rule sends more than was said, and nearly all are read right', (_, lines, ctx, share) => {
  const tooMuch: string[] = [];
  const misread: string[] = [];
  for (const [said, line] of Object.entries(lines)) {
    const { drafts } = parseRule(said, ctx);
    const { readings, mayGo } = expected(line);
    const sent = sentBy(drafts);
    const read = drafts.length > 0 ? drafts.map(readingOf) : ['none'];
    // Drafts must come in the order of the line. An expected reading that ends with "?" needs only
    // the beginning to agree: "auto ?" takes "auto ?who" as well as "auto ?limit".
    const isRight =
      read.length === readings.length &&
      read.every(
        (one, at) => one === readings[at] || (readings[at]!.endsWith('?') && one.startsWith(readings[at]!)),
      );
    const told = `${said}: "${read.join(' + ')}" for "${readings.join(' + ')}"`;
    const more = sent.filter((one) => !mayGo.has(one));
    // A line counts once, and sending too much goes first. Read rightly, it is still misread if
    // files may go and none does.
    if (more.length > 0) tooMuch.push(`${told}, ${more[0]}, ${more.length} in all`);
    else if (!isRight || (mayGo.size > 0 && sent.length === 0)) misread.push(told);
  }
  expect(tooMuch).toEqual([]);
  expect(1 - misread.length / Object.keys(lines).length, misread.join('\n')).toBeGreaterThanOrEqual(share);
});

test.each([
  [
    'english',
    [
      ' until Friday',
      ' this week',
      ' unless I object',
      ', except Will',
      ' under $50',
      ' while I am away',
      ' in an emergency',
      ', just this once',
      ', but only the new ones',
      ' on Mondays',
      ' if Chiara agrees',
    ],
  ],
  [
    'vietnamese',
    [' đến thứ Sáu', ' trong tuần này', ' nếu tôi đi vắng', ', trừ Minh', ' dưới 5 triệu', ' từ ngày mai'],
  ],
] as const)(
  '%s: whatever limits a rule behind its last word, nothing goes before that is settled',
  (name, ends) => {
    // Lines with several rules are left out, since an ending behind the last rule need not limit
    // the first.
    const sending = Object.entries(corpus[name]).filter(
      ([, line]) => /^auto .* > /.test(line) && !line.includes(' + '),
    );
    // The ending takes the place of the closing marks, so it belongs to the same sentence. A draft
    // that holds, or that has a question open, passes.
    const loose = sending.flatMap(([said]) =>
      ends
        .map((end) => said.replace(/[.!?]*$/, end))
        .filter((text) =>
          parseRule(text, OWN).drafts.some((draft) => draft.effect === 'auto' && openQuestion(draft) === null),
        ),
    );
    // Without this, a filter that finds no lines would let the next check pass on an empty list.
    expect(sending.length).toBeGreaterThan(40);
    expect(loose).toEqual([]);
  },
);

test('what people ask for is no rule', () => {
  // The asks are the keys two levels down, below the groups of each language.
  const asks = [english, vietnamese].flatMap((languages) => Object.values(languages).flatMap(Object.keys));
  expect(asks.length).toBeGreaterThan(300);
  expect(asks.filter((ask) => parseRule(ask, OWN).isRule)).toEqual([]);
});

// None of these may be the first word of a name in the corpus, or `findNamed` would know the
// person and the rule could rightly send.
test.each([
  [
    'Joy Miles Grace Mark Rose Art Bill Dawn Guy Summer Penny Rob Chase Skip Pat June Zoe',
    [
      '* can have invoices without asking',
      '* doesn’t need to ask for invoices',
      '* gets invoices automatically',
      'Send invoices to * without asking',
      'Give * invoices without asking',
      'Share invoices with * without asking',
      'Don’t ask me when * wants invoices',
      'No need to ask me about invoices for *',
    ],
  ],
  [
    'Lan Thu Tú Dũng Nhân Nhung Phong Long Bảo Tài Thảo Vân',
    [
      '* được lấy hóa đơn không cần hỏi',
      'Gửi hóa đơn cho * không cần hỏi',
      'Anh * được lấy hóa đơn không cần hỏi',
      'Đừng hỏi tôi khi * cần hóa đơn',
    ],
  ],
])('nobody gets what was said of a stranger, whatever else the name means: %s', (names, rules) => {
  // Each name goes into each sentence, 17 by 8 in English. Only the first "*" is replaced, so a
  // sentence has just one.
  const said = rules.flatMap((rule) => names.split(' ').map((name) => rule.replace('*', name)));
  const sending = said.filter((text) =>
    parseRule(text, OWN).drafts.some((draft) => draft.effect === 'auto' && openQuestion(draft) === null),
  );
  expect(sending).toEqual([]);
});
