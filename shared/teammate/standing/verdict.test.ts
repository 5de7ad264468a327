import { expect, test } from 'vitest';
import { toldAgainBy } from '../../../scripts/seeded-random.ts';
import type { FolderRule } from '../records/folder-rule.ts';
import { decide, ruleForPath } from '../rules/decide.ts';
import type { EngineRule } from './engine-records.ts';
import { collapseTopics, expandTopics, SENT_FAMILIES } from './topics.ts';
import { judgeBy, type RuledAsk, type RuledFile } from './verdict.ts';

const folder = (path: string, more: Partial<FolderRule> = {}): FolderRule => ({
  path,
  name: path.split('/').at(-1)!,
  mode: 'ask',
  audience: 'team',
  workspaceIds: ['studio'],
  indexed: 0,
  total: 0,
  indexing: false,
  lastIndexedAt: null,
  error: null,
  ...more,
});

const rule = (more: Partial<EngineRule> = {}): EngineRule => ({
  id: 'rule',
  effect: 'auto',
  words: '',
  topics: [],
  families: [],
  folders: [],
  fileTypes: [],
  keywords: [],
  people: [],
  scope: { kind: 'people', ids: ['ben'] },
  source: 'said',
  enabled: true,
  createdAt: 0,
  ...more,
});

const file = (more: Partial<RuledFile> = {}): RuledFile => ({
  path: '/home/Taxes/Invoice May.pdf',
  name: 'Invoice May.pdf',
  kind: 'pdf',
  family: 'invoice',
  isPrivate: false,
  confidence: 0.95,
  cameFromOthers: false,
  ...more,
});

const ask = (more: Partial<RuledAsk> = {}): RuledAsk => ({
  requesterId: 'ben',
  workspaceId: 'studio',
  scope: 'person',
  autoSendAllowed: true,
  ...more,
});

const FOLDERS = [
  folder('/home/Taxes', { connectionIds: ['acme'] }),
  folder('/home/Taxes/Private', { audience: { people: ['ben'] } }),
  folder('/home/Leases', { autoTeams: ['studio'] }),
  folder('/home/Old', { workspaceIds: undefined as never }),
];
const here = (...rules: EngineRule[]) => judgeBy({ deviceId: 'mac', folders: FOLDERS, rules });
const INVOICES = rule({ topics: ['invoices'], folders: ['/home/Taxes'] });
const MEDICAL = rule({ effect: 'hold', scope: { kind: 'anyone' }, topics: ['health'] });
const SALARIES = rule({ effect: 'hold', scope: { kind: 'anyone' }, topics: ['salary-hr'] });
const keeps = (word: string) => rule({ effect: 'hold', scope: { kind: 'anyone' }, keywords: [word] });
const GRANT = rule({
  grant: { deviceId: 'mac', folder: '/home/Taxes', to: { kind: 'person', userId: 'ben' }, family: 'invoice' },
});

test.each<
  [says: string, does: string, rules: EngineRule[], file?: Partial<RuledFile>, ask?: Partial<RuledAsk>]
>([
  ['an invoice in the folder goes', 'send', [INVOICES]],
  ['so does one by a grant', 'send', [GRANT]],
  [
    'a folder of the name of one that is locked on another computer waits',
    'hold',
    [
      INVOICES,
      rule({ effect: 'lock', scope: { kind: 'anyone' }, folders: ['/home/Work/taxes'], isFromElsewhere: true }),
    ],
  ],
  ['what lies beside it doesn’t', 'offer', [INVOICES], { name: 'Contract.pdf', family: 'contract' }],
  ['an invoice elsewhere doesn’t', 'offer', [INVOICES], { path: '/home/Old/Invoice May.pdf' }],
  [
    'a folder further in speaks for itself',
    'offer',
    [INVOICES],
    { path: '/home/Taxes/Private/Invoice May.pdf' },
  ],
  ['somebody else is asked for', 'offer', [INVOICES], {}, { requesterId: 'chiara' }],
  ['a rule that names nothing sends nothing', 'offer', [rule()]],
  ['one that names only what can’t be read neither', 'offer', [rule({ keywords: [' '], folders: [''] })]],
  ['a private file waits', 'offer', [INVOICES], { isPrivate: true }],
  [
    'one that lies in a folder called so waits',
    'offer',
    [INVOICES],
    { path: '/home/Taxes/My_private/Invoice.pdf' },
  ],
  ['so does one in “Privat”', 'offer', [INVOICES], { path: '/home/Taxes/Privat/Invoice.pdf' }],
  ['and in “Privé”', 'offer', [INVOICES], { path: '/home/Taxes/Privé/Invoice.pdf' }],
  ['in “Prywatne”', 'offer', [INVOICES], { path: '/home/Taxes/Prywatne/Invoice.pdf' }],
  ['in “Личное”', 'offer', [INVOICES], { path: '/home/Taxes/Личное/Invoice.pdf' }],
  ['in “私人文件”', 'offer', [INVOICES], { path: '/home/Taxes/私人文件/Invoice.pdf' }],
  ['and in “निजी”', 'offer', [INVOICES], { path: '/home/Taxes/निजी/Invoice.pdf' }],
  [
    'so does a lab report in a folder that sends',
    'offer',
    [],
    { path: '/home/Leases/L1.pdf', papers: ['lab-results'] },
  ],
  ['a lease there goes', 'send', [], { path: '/home/Leases/L1.pdf', papers: ['lease'] }],
  ['a diary waits in a folder that sends', 'offer', [], { path: '/home/Leases/Diary.txt', name: 'Diary.txt' }],
  ['one of which that isn’t known waits', 'offer', [INVOICES], { isPrivate: undefined as never }],
  ['a file that came from somebody waits', 'offer', [INVOICES], { cameFromOthers: true }],
  ['a doubtful one waits', 'offer', [INVOICES], { confidence: 0.89 }],
  ['the team’s switch is off', 'offer', [INVOICES], {}, { autoSendAllowed: false }],
  ['a firm is always asked about', 'offer', [INVOICES], {}, { connectionId: 'acme' }],
  ['my own devices, too', 'offer', [INVOICES], {}, { self: true }],
  ['a hold beats it', 'hold', [INVOICES, rule({ effect: 'hold', scope: { kind: 'anyone' } })]],
  ['so does one of what is medical', 'hold', [INVOICES, MEDICAL], { name: 'Rechnung Krankenhaus.pdf' }],
  ['in each language', 'hold', [INVOICES, MEDICAL], { name: 'Facture hôpital.pdf' }],
  ['“Zdrowie 2025”, too', 'hold', [INVOICES, MEDICAL], { name: 'Zdrowie 2025.pdf' }],
  ['one of salaries keeps “Gehälter”', 'hold', [INVOICES, SALARIES], { name: 'Gehälter 2025.pdf' }],
  ['and “Зарплаты”', 'hold', [INVOICES, SALARIES], { name: 'Зарплаты.pdf' }],
  ['as a Mac writes it, too', 'hold', [INVOICES, SALARIES], { name: 'Gehälter 2025.pdf'.normalize('NFD') }],
  ['and “Plače”', 'hold', [INVOICES, SALARIES], { name: 'Plače 2025.pdf' }],
  ['no invoice of May', 'send', [INVOICES, SALARIES]],
  ['nor one of the market place', 'send', [INVOICES, SALARIES], { name: 'Invoice Market place.pdf' }],
  [
    'a lock beats a hold',
    'lock',
    [
      rule({ effect: 'hold', scope: { kind: 'anyone' } }),
      rule({ effect: 'lock', scope: { kind: 'anyone' }, keywords: ['invoice'] }),
    ],
  ],
  ['a folder’s switch sends', 'send', [], { path: '/home/Leases/Lease.pdf', name: 'Lease.pdf' }],
  [
    'and is held by a word of the name',
    'hold',
    [rule({ effect: 'hold', scope: { kind: 'anyone' }, topics: ['salary-hr'] })],
    { path: '/home/Leases/x.pdf', name: 'Salary 2026.pdf', family: null },
  ],
  [
    'no lock touches my own devices',
    'offer',
    [rule({ effect: 'lock', scope: { kind: 'anyone' } })],
    {},
    { self: true },
  ],
  ['“leases” are no release notes', 'offer', [rule({ keywords: ['leases'] })], { name: 'Release notes.pdf' }],
  ['but the lease of May is one', 'send', [rule({ keywords: ['leases'] })], { name: 'Lease_May.pdf' }],
  ['a hold of “leases” keeps the lease of May', 'hold', [INVOICES, keeps('leases')], { name: 'Lease_May.pdf' }],
  ['and one of “story” the stories', 'hold', [INVOICES, keeps('story')], { name: 'Stories 2026.pdf' }],
  [
    'a hold of “falcon” keeps what lies in a folder called so',
    'hold',
    [INVOICES, keeps('falcon')],
    { path: '/home/Taxes/Falcon 2026/Invoice May.pdf' },
  ],
  [
    'a lock of “plans” asks about it',
    'hold',
    [INVOICES, rule({ effect: 'lock', scope: { kind: 'anyone' }, keywords: ['plan'] })],
    { path: '/home/Taxes/Plans/Invoice May.pdf' },
  ],
  ['the shared folder’s own name is no such hint', 'send', [INVOICES, keeps('taxes')]],
  ...[
    ['an invoice that is to be paid is no child’s', 'send', 'minors', 'Invoice to be paid.pdf'],
    ['nor is one “con” somebody', 'send', 'minors', 'Invoice, factura con IVA.pdf'],
    ['a Vietnamese one may be', 'hold', 'minors', 'Hóa đơn học phí của con.pdf'],
    ['one of a baby is', 'hold', 'minors', 'Invoice Bé Na.pdf'],
    ['an invoice for pass rates is no passport', 'send', 'id-docs', 'Pass rates, invoice.pdf'],
    ['and one of a passport holds', 'hold', 'id-docs', 'Pass Anna, invoice.pdf'],
  ].map(([what, does, topic, name]): [string, string, EngineRule[], Partial<RuledFile>] => [
    what!,
    does!,
    [INVOICES, rule({ effect: 'hold', scope: { kind: 'anyone' }, topics: [topic!] })],
    { name: name! },
  ]),
  ['a stopped rule sends nothing', 'offer', [rule({ ...INVOICES, enabled: false })]],
])('%s: %s', (_, does, rules, theFile = {}, theAsk = {}) => {
  expect(here(...rules)(file(theFile), ask(theAsk)).does).toBe(does);
});

test('what is stored for two topics is shown as one again', () => {
  expect(expandTopics(['bank-tax', 'invoices', 'tax-forms'])).toEqual([
    'bank-statements',
    'tax-forms',
    'invoices',
  ]);
  expect(collapseTopics(['invoices', 'tax-forms', 'bank-statements'])).toEqual(['invoices', 'bank-tax']);
});

/** `VITE_SEED` plays one again. */
test('nothing goes but what its rule names, and one hold more or one sending rule less never sends more', () => {
  const seed = Number(process.env.VITE_SEED) || Date.now() % 1_000_000;
  let state = seed;
  const random = (most: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 2 ** 31) * most);
  };
  const one = <T>(from: readonly T[]): T => from[random(from.length)]!;
  const some = <T>(from: readonly T[]): T[] => from.filter(() => random(4) === 0);
  const people = ['ben', 'chiara', 'dana'];
  const teams = ['studio', 'club'];
  const paths = ['/a', '/a/b', '/a/b/c', '/d'];
  const families = ['invoice', 'contract', 'receipt', 'w9', 'payslip', null];
  const words = ['invoice', 'lease', 'may', 'salary', 'notes'];
  let sent = 0;

  for (let time = 0; time < 4000; time++) {
    const folders = paths
      .filter(() => random(3) > 0)
      .map((path) =>
        folder(path, {
          mode: random(9) ? 'ask' : 'never',
          workspaceIds: random(9) ? teams.filter(() => random(4) > 0) : (undefined as never),
          autoTeams: some(teams),
          connectionIds: some(['acme']),
          audience: random(4) ? 'team' : { people: some(people) },
        }),
      );
    const ruleOf = (id: string, effect: EngineRule['effect']): EngineRule =>
      rule({
        id,
        effect,
        enabled: random(6) > 0,
        topics: random(2) ? [] : [one(['invoices', 'contracts', 'tax-forms', 'salary-hr', 'personal'])],
        folders: random(2) ? [] : [one(paths)],
        fileTypes: random(4) ? [] : [one(['pdf', 'image'])],
        keywords: random(3) ? [] : [one(words)],
        scope: one([
          { kind: 'people', ids: some(people) },
          { kind: 'people', ids: ['ben'] },
          { kind: 'team', ids: [one(teams)] },
          { kind: 'anyone' },
          { kind: 'firms', ids: [] },
        ]),
        ...(random(4) === 0 &&
          effect === 'auto' && {
            grant: {
              deviceId: 'mac',
              folder: one(paths),
              to: { kind: 'person', userId: one(people) },
              family: random(2) ? 'invoice' : null,
            },
          }),
      });
    const rules = Array.from({ length: random(5) }, (_, at) => ruleOf(`r${at}`, random(4) ? 'auto' : 'hold'));
    const name = `${one(words)} ${one(words)}.pdf`;
    const theFile = file({
      path: `${one(paths)}/${name}`,
      name,
      kind: one(['pdf', 'image']),
      family: one(families),
      isPrivate: random(5) === 0,
      confidence: one([0.95, 1, 0.95, 0.5]),
      cameFromOthers: random(9) === 0,
    });
    const theAsk = ask({
      requesterId: one(people),
      workspaceId: one(teams),
      scope: one(['person', 'team']),
      autoSendAllowed: random(6) > 0,
      self: random(12) === 0,
      connectionId: random(12) === 0 ? 'acme' : null,
    });
    const judge = (given: EngineRule[]) => judgeBy({ deviceId: 'mac', folders, rules: given })(theFile, theAsk);
    const verdict = judge(rules);
    const by = verdict.does === 'send' ? verdict.by : [];
    const where = `at ${time}: ${toldAgainBy(seed)}`;

    for (const effect of ['hold', 'lock'] as const)
      if (by.length === 0) expect(judge([...rules, ruleOf('more', effect)]).does, where).not.toBe('send');
    for (const less of rules.filter((each) => each.effect === 'auto')) {
      const left = judge(rules.filter((each) => each !== less));
      for (const id of left.does === 'send' ? left.by : []) expect(by, where).toContain(id);
    }

    if (by.length === 0) continue;
    sent++;
    expect(decide({ ...theAsk, rule: ruleForPath(folders, theFile.path) }), where).not.toBe('skip');
    expect([theFile.isPrivate, theFile.cameFromOthers, theAsk.self, theAsk.connectionId], where).toEqual([
      false,
      false,
      false,
      null,
    ]);
    expect(theFile.confidence! >= 0.9 && theAsk.autoSendAllowed, where).toBe(true);
    for (const { topics, folders: within, fileTypes, keywords, scope, grant, enabled } of rules.filter(
      ({ id }) => by.includes(id),
    )) {
      const isIn = (path: string) => theFile.path.startsWith(`${path}/`);
      const named = grant
        ? [
            isIn(grant.folder),
            Object(grant.to).userId === theAsk.requesterId,
            !grant.family || grant.family === theFile.family,
          ]
        : [
            (scope.kind === 'team' ? theAsk.workspaceId : theAsk.requesterId) ===
              scope.ids?.find((id) => id === theAsk.workspaceId || id === theAsk.requesterId),
            ['people', 'team'].includes(scope.kind),
            !topics.length || topics.some((topic) => SENT_FAMILIES[topic]?.includes(theFile.family ?? '')),
            !within.length || within.some(isIn),
            !fileTypes.length || fileTypes.includes(theFile.kind!),
            !keywords.length || keywords.some((word) => name.split(/\W/).includes(word)),
            topics.length + within.length + fileTypes.length + keywords.length > 0,
          ];
      expect([enabled, ...named], where).not.toContain(false);
    }
  }
  expect(sent).toBeGreaterThan(50);
});
