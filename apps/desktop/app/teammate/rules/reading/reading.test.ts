import { expect, test } from 'vitest';
import { toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import { openQuestion } from './open-question.ts';
import { parseRule } from './parse-rule.ts';
import type { RuleContext, RuleDraft } from './rule-draft.ts';

const PEOPLE = [
  'Ben Okafor',
  'Anna Smith',
  'Anna Jones',
  'An Nguyen',
  'Will Turner',
  'Chiara Rossi',
  'Minh Tran',
  'May Chen',
];
const FOLDERS = ['Taxes', 'Projects', 'Invoices', 'Leases (Work)', 'Leases (Home)', 'May 2026', 'Secret'];
const CONTEXT: RuleContext = {
  people: PEOPLE.map((name) => ({ id: name, name })),
  firms: ['The Paper Shop', 'Northwind Ltd'].map((name) => ({ id: name, name })),
  folders: FOLDERS,
  folderPaths: FOLDERS.map((name) => ({
    name,
    path: `/home/${name}`,
    teams: ['Studio'],
    mode: name === 'Secret' ? 'never' : 'ask',
  })),
  teams: ['Studio'],
};

/** "auto Ben Okafor: invoices in Taxes", with "?" behind a name that is nobody's, and "!what" for what is left to settle. */
function told(draft: RuleDraft): string {
  const { effect, who, what, dailyCap, lockAsked } = draft;
  const whom =
    'ids' in who ? who.names.map((name, at) => (who.ids[at] ? name : `${name}?`)).join('+') : who.kind;
  const things = [...what.topics, ...what.kinds, ...what.keywords.map((word) => `"${word}"`)].join('+');
  const folders = what.folders.length > 0 ? `in ${what.folders.join('+')}` : '';
  const question = openQuestion(draft);
  return [
    `${effect}${lockAsked ? '(lock)' : ''} ${whom || 'all firms'}:`,
    things,
    folders,
    dailyCap && dailyCap !== 20 ? `${dailyCap} a day` : '',
    question && `!${question}`,
  ]
    .filter(Boolean)
    .join(' ');
}

const read = (text: string, context = CONTEXT): string =>
  parseRule(text, context).drafts.map(told).join(' | ') || 'no rule';

test.each([
  // What goes by itself.
  ['Ben can have invoices without asking', 'auto Ben Okafor: invoices'],
  ['Ben can always have invoices from Taxes', 'auto Ben Okafor: invoices in Taxes'],
  ['Automatically send Ben and Chiara my receipts', 'auto Ben Okafor+Chiara Rossi: receipts'],
  ['Don’t ask me before sending contracts to Will', 'auto Will Turner: contracts'],
  ['When Ben asks for invoices, just send them without asking me', 'auto Ben Okafor: invoices'],
  ['Ben can have invoices. No need to ask me.', 'auto Ben Okafor: invoices'],
  ['My team can have up to 5 invoices a day without asking', 'auto team: invoices 5 a day'],
  ['Ben can have invoices without asking Chiara and Will', 'auto Ben Okafor: invoices'],
  ['Anyone can have my W-9 without asking', 'auto team: w9-ein'],
  ['Ben can have quotes and purchase orders without asking', 'auto Ben Okafor: "quote"+"purchase order"'],
  ['Ben can have invoices and leases without asking', 'auto Ben Okafor: invoices | auto Ben Okafor: "lease"'],
  ['Ben can have signed contracts without asking', 'auto Ben Okafor: contracts+"signed"'],
  ['Ben can have files called “Offer 2026” without asking', 'auto Ben Okafor: "Offer 2026"'],
  ['Let Ben have everything in Projects without asking', 'auto Ben Okafor: in Projects'],
  ['Ben can have invoices from Invoices without asking', 'auto Ben Okafor: invoices in Invoices'],
  ['Ben can have everything without asking', `auto Ben Okafor: in ${FOLDERS.slice(0, -1).join('+')}`],
  // What is held or locked.
  ['Always ask me before sending contracts', 'hold anyone: contracts'],
  ['Never send payslips without asking me', 'hold anyone: salary-hr'],
  ['Never send payslips', 'hold(lock) anyone: salary-hr'],
  ['Nobody gets my lease', 'lock anyone: "lease"'],
  ['Never send payslips, offers or the budget', 'hold(lock) anyone: salary-hr+"offer"+"budget"'],
  ['Always ask me about contracts and anything for the museum', 'hold anyone: contracts+"museum"'],
  ['Never send payslips, they’re confidential', 'hold(lock) anyone: salary-hr'],
  ['Never send payslips or anything like that', 'hold(lock) anyone: salary-hr'],
  ['Never send Ben anything from Projects', 'lock Ben Okafor: in Projects'],
  ['Clients must always ask me first', 'hold all firms:'],
  ['Ben may not ask for payslips', 'hold(lock) Ben Okafor: salary-hr'],
  ['Don’t send Ben invoices automatically', 'hold Ben Okafor: invoices'],
  // Several statements.
  [
    'Ben can have invoices without asking, but never payslips',
    'auto Ben Okafor: invoices | hold(lock) anyone: salary-hr',
  ],
  [
    'Ben can have invoices without asking. Never send him contracts',
    'auto Ben Okafor: invoices | hold(lock) Ben Okafor: contracts',
  ],
  [
    'Ben can have invoices and Will can have receipts without asking',
    'auto Ben Okafor: invoices | auto Will Turner: receipts',
  ],
  [
    'Send invoices to Ben and contracts to Will without asking',
    'auto Ben Okafor: invoices | auto Will Turner: contracts',
  ],
  [
    'Ben can have invoices from Taxes and contracts from Projects without asking',
    'auto Ben Okafor: invoices in Taxes | auto Ben Okafor: contracts in Projects',
  ],
  // In Vietnamese.
  ['Ben được lấy hóa đơn không cần hỏi', 'auto Ben Okafor: invoices'],
  ['gui hoa don cho ben khong can hoi', 'auto Ben Okafor: invoices'],
  ['Anh Minh được lấy biên lai trong Taxes không cần hỏi tôi', 'auto Minh Tran: receipts in Taxes'],
  ['Ben được lấy hợp đồng thuê nhà không cần hỏi', 'auto Ben Okafor: "hợp đồng thuê nhà"'],
  ['Luôn hỏi tôi trước khi gửi hợp đồng', 'hold anyone: contracts'],
  ['Không bao giờ gửi bảng lương', 'hold(lock) anyone: salary-hr'],
  ['Đừng gửi bảng lương nếu chưa hỏi tôi', 'hold anyone: salary-hr'],
])('%s', (text, drafts) => {
  expect(read(text)).toBe(drafts);
});

test.each([
  // Private papers leave nothing wider behind.
  ['Send my medical letters from Taxes to Anna Jones without asking', 'auto Anna Jones: in Taxes !what'],
  ['Ben can have medical bills without asking', 'auto Ben Okafor: !what'],
  ['Ben can have bank papers without asking', 'auto Ben Okafor: !what'],
  ['Ben can have tax returns without asking', 'auto Ben Okafor: !what'],
  ['Ben can have it without asking', 'auto Ben Okafor: !what'],
  ['Ben can have the invoice without asking', 'auto Ben Okafor: !what'],
  ['Ben can have invoices he wrote without asking', 'auto Ben Okafor: invoices !limit'],
  ['Ben can have files from Leases without asking', 'auto Ben Okafor: !what'],
  ['Ben can have files in Elsewhere without asking', 'auto Ben Okafor: !what'],
  // Nobody is taken for somebody else.
  ['Anna can have invoices without asking', 'auto Anna?: invoices !who'],
  ['Anna Miller can have invoices without asking', 'auto Anna Miller?: invoices !who'],
  ['Send an invoice to Anna Jones without asking', 'auto Anna Jones: invoices'],
  ['Send the Acme invoices from Ben to Will without asking', 'auto Will Turner: !what'],
  ['Send zoe invoices without asking', 'auto zoe?: invoices !who'],
  ['My accountant can have invoices without asking', 'auto My accountant?: invoices !who'],
  ['Everyone in sales can have invoices without asking', 'auto Everyone in sales?: invoices !who'],
  ['Northwind can have invoices without asking', 'auto Northwind Ltd: invoices !who'],
  ['Never send payslips to Anna', 'hold(lock) Anna?: salary-hr !who'],
  // No list holds these.
  ['Ben can have the May invoices without asking', 'auto Ben Okafor: invoices !limit'],
  ['May can have invoices from May 2026 without asking', 'auto May Chen: invoices in May 2026'],
  ['Ben can have invoices until Friday without asking', 'auto Ben Okafor: invoices !limit'],
  ['Ben can have invoices under 500 euros without asking', 'auto Ben Okafor: invoices !limit'],
  ['Ben can have 5 invoices a week without asking', 'auto Ben Okafor: invoices !limit'],
  ['Ben can have invoices while I’m away without asking', 'auto Ben Okafor: invoices !limit'],
  ['Ben được lấy hóa đơn tháng 5 không cần hỏi', 'auto Ben Okafor: invoices !limit'],
])('waits for a press: %s', (text, drafts) => {
  expect(read(text)).toBe(drafts);
});

test.each([
  'Always send me the invoices',
  'I can always have Ben’s invoices',
  'You never send me invoices',
  'I can’t find the lease',
  'I never got the invoice from Ben',
  'The contract renews automatically',
  'Please send me the lease',
  'No worries, Ben can have invoices without asking',
  'Thôi khỏi gửi hóa đơn cho Ben',
  'Luôn gửi hóa đơn cho tôi',
  'ask',
  '',
])('no rule: %s', (text) => {
  expect(parseRule(text, CONTEXT)).toEqual({ isRule: false, drafts: [] });
});

test.each([
  'No contracts without asking me',
  'Contracts: never without asking',
  'Nothing leaves without my OK',
  'Ben can’t have contracts without asking, but Will can',
  'Don’t let Ben have contracts without asking',
  'Ben can have contracts not from Acme without asking',
  'Nobody but Ben can have contracts without asking',
  'Stop sending Ben contracts automatically',
  'Đừng cho Ben xem hợp đồng',
  'Đừng tự động gửi hợp đồng cho Ben',
  'Không gửi hợp đồng mà không hỏi tôi',
])('a negation sends nothing: %s', (text) => {
  const { drafts } = parseRule(text, CONTEXT);
  expect(drafts.length).toBeGreaterThan(0);
  expect(drafts.map(({ effect }) => effect)).not.toContain('auto');
});

test.each([
  'Give Ben invoices, Will contracts, without asking',
  'Ben can have invoices to Will without asking',
  'Invoices to Ben and Will, contracts to Chiara, all without asking',
  'Ben lấy hóa đơn, Minh lấy hợp đồng, không cần hỏi',
])('nobody gets what was said of another: %s', (text) => {
  expect(parseRule(text, CONTEXT).drafts.map(openQuestion)).toEqual(['who']);
});

test('what may be an ask for now is marked, and nothing is read beyond 500 characters', () => {
  const unsure = (text: string) => parseRule(text, CONTEXT).drafts.map((draft) => draft.unsure);
  expect(unsure('Can Ben have invoices without asking?')).toEqual(['now-or-rule']);
  expect(unsure('contract without asking price')).toContain('now-or-rule');
  expect(unsure('Ben can have invoices without asking')).toEqual([undefined]);
  expect(read(`Ben can have invoices without asking${' '.repeat(470)}please`)).toBe(
    'auto Ben Okafor: invoices !limit',
  );
  expect(parseRule(`${'x'.repeat(500)} never send payslips`, CONTEXT).isRule).toBe(false);
});

test('"you" is whoever the words are said to', () => {
  const you = { kind: 'people' as const, ids: ['Ben Okafor'], names: ['Ben Okafor'] };
  expect(read('You can always have my invoices', { ...CONTEXT, you })).toBe('auto Ben Okafor: invoices');
  expect(read('You can always have my invoices')).toBe('auto You?: invoices !who');
  expect(read('No need to ask me for invoices', { ...CONTEXT, you })).toBe('auto Ben Okafor: invoices');
});

/** `VITE_SEED` plays one again. */
test('a rule that sends holds everything that narrows it, or is left open', () => {
  const seed = Number(process.env.VITE_SEED) || Date.now() % 1_000_000;
  let state = seed;
  const pick = <T>(all: readonly T[]): T => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return all[Math.floor((state / 2_147_483_648) * all.length)]!;
  };
  for (let round = 0; round < 2000; round++) {
    const topic = pick(['invoices', 'receipts', 'contracts']);
    const title = pick(['', '', 'Acme', 'signed', 'roof', 'Globex']);
    const folder = pick(['', '', 'Taxes', 'Projects', 'Leases']);
    const limit = pick([
      '',
      '',
      '',
      'from last month',
      'until June',
      'over $200',
      'unless I object',
      'he has paid',
    ]);
    const [who, id] = pick([
      ['Ben', 'Ben Okafor'],
      ['Anna', ''],
      ['Anna Jones', 'Anna Jones'],
      ['Zoe', ''],
      ['my lawyer', ''],
    ]);
    const things = [title, topic, folder && `from ${folder}`, limit].filter(Boolean).join(' ');
    const text = pick([
      `${who} can have ${things} without asking`,
      `Send ${things} to ${who} without asking me`,
      `${who} doesn’t need to ask for ${things}`,
      `Let ${who} have ${things} automatically`,
    ]);
    const about = `${text}: ${toldAgainBy(seed)}`;
    const { drafts } = parseRule(text, CONTEXT);
    for (const draft of drafts.filter((one) => one.effect === 'auto' && openQuestion(one) === null)) {
      expect(limit, about).toBe('');
      expect(draft.who, about).toMatchObject({ ids: [id] });
      const { topics, folders, keywords } = draft.what;
      expect([topics, folders, keywords], about).toEqual([
        [topic],
        folder ? [folder] : [],
        title ? [title] : [],
      ]);
    }
  }
});
