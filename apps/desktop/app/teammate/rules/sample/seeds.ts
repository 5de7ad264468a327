// What the sample engine begins with: rules of each kind, and what they have sent and held.
import type { AutoSend, HeldAsk, RuleSuggestion, StandingRule } from '../client/types.ts';
import type { RuleDraft, RuleWhat } from '../reading/rule-draft.ts';
import { fileMatches, type SampleFile } from './corpus.ts';

const HOUR_MS = 3600_000;

const what = (more: Partial<RuleWhat>): RuleWhat => ({
  topics: [],
  folders: [],
  kinds: [],
  keywords: [],
  ...more,
});
const ben = { kind: 'people', ids: ['ben'], names: ['Ben Okafor'] } as const;

const draft = (words: string, more: Partial<RuleDraft>): RuleDraft => ({
  words,
  effect: 'auto',
  who: { kind: 'team' },
  what: what({}),
  hard: false,
  ...more,
});

export function starter(corpus: readonly SampleFile[], now: number): RuleSuggestion {
  const sends = draft('Your team can get invoices and contracts without asking', {
    what: what({ topics: ['invoices', 'contracts'] }),
  });
  const holds = draft('Hold anything personal, medical, salary or ID', {
    effect: 'hold',
    who: { kind: 'anyone' },
    what: what({ topics: ['personal', 'health', 'salary-hr', 'id-docs', 'family-photos'] }),
  });
  const firms = draft('Client firms always ask you', {
    effect: 'hold',
    who: { kind: 'firm', ids: [], names: [] },
  });
  const ofTopic = corpus.filter(({ topic }) => topic && sends.what.topics.includes(topic));
  return {
    id: 'sg-starter',
    kind: 'starter',
    at: now,
    draft: sends,
    lines: [
      { ...sends, count: ofTopic.length },
      { ...holds, count: corpus.filter((file) => fileMatches(holds, file)).length },
      { ...firms, count: 0 },
    ],
    evidence: { files: corpus.length, kinds: { id: 2, pay: 3, medical: 1 } },
  };
}

export function sampleState(corpus: readonly SampleFile[], now: number) {
  const rule = (
    id: string,
    daysAgo: number,
    said: RuleDraft,
    more: Partial<StandingRule> = {},
  ): StandingRule => ({
    ...said,
    ...(said.effect === 'auto' && { dailyCap: 20 }),
    id,
    on: true,
    origin: 'said',
    createdAt: now - daysAgo * 24 * HOUR_MS,
    count: corpus.filter((file) => fileMatches(said, file)).length,
    ...more,
  });
  const toBen = { ...ben, ids: [...ben.ids], names: [...ben.names] };
  const invoices = draft('Ben can always have invoices from Taxes without asking', {
    who: toBen,
    what: what({ topics: ['invoices'], folders: ['Taxes'] }),
  });
  const salaries = draft('Never send Ben salaries without asking me', {
    effect: 'hold',
    who: toBen,
    what: what({ topics: ['salary-hr'] }),
  });
  const photos = draft('Never send photos', {
    effect: 'lock',
    who: { kind: 'anyone' },
    what: what({ kinds: ['photo'] }),
    hard: true,
  });
  const leases = draft('', {
    who: { kind: 'people', ids: ['chiara'], names: ['Chiara Rossi'] },
    what: what({ folders: ['Leases'] }),
  });
  const rules = [
    rule('r-invoices', 2, invoices, { count: 8, asks: 30 }),
    rule('g-leases', 4, leases, {
      origin: 'remembered',
      grant: {
        deviceId: 'fake-mac',
        folder: '/home/ada/Leases',
        folderName: 'Leases',
        to: { kind: 'person', userId: 'chiara' },
        toName: 'Chiara Rossi',
        madeFrom: 'card',
      },
    }),
    rule('r-salaries', 9, salaries),
    rule('r-photos', 12, photos),
  ];
  const about = (id: string, hoursAgo: number, by: string) => ({
    targetId: `t-${id}`,
    askId: `a-${id}`,
    at: now - hoursAgo * HOUR_MS,
    requester: 'Ben Okafor',
    requesterId: 'ben',
    ruleId: by,
    ruleWords: rules.find((one) => one.id === by)!.words,
  });
  const autoSent: AutoSend[] = [
    { ...about('may', 1, 'r-invoices'), title: 'Invoice May.pdf', downloaded: false, state: 'sent' },
    { ...about('april', 30, 'r-invoices'), title: 'Invoice April.pdf', downloaded: true, state: 'sent' },
    {
      ...about('lease', 50, 'g-leases'),
      requester: 'Chiara Rossi',
      requesterId: 'chiara',
      title: 'Lease Harbour Street.pdf',
      downloaded: true,
      state: 'sent',
    },
  ];
  const held: HeldAsk[] = [
    {
      ...about('payslip', 2, 'r-salaries'),
      topic: 'salary-hr',
      isPrivate: true,
      title: 'Payslip April.pdf',
      state: 'held',
    },
  ];
  const suggestions: RuleSuggestion[] = [
    {
      id: 'sg-contracts',
      kind: 'make-rule',
      at: now - 3 * HOUR_MS,
      draft: draft('', {
        who: { kind: 'people', ids: ['dana'], names: ['Dana Petrov'] },
        what: what({ topics: ['contracts'], folders: ['Contracts'] }),
      }),
      evidence: { times: 3, person: 'Dana Petrov', folder: 'Contracts' },
    },
    {
      id: 'sg-salaries',
      kind: 'loosen',
      at: now - 5 * HOUR_MS,
      draft: salaries,
      evidence: { times: 3, person: 'Ben Okafor' },
    },
  ];
  return { rules, autoSent, held, suggestions };
}
