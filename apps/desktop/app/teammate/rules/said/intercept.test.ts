/*
 * Checks which sentences are taken as rules before they are sent, where they are then kept, and
 * what the person is told when nothing is kept. The tests share the module's state: the known
 * names are set once, the said rules pile up in one store, and the sheet opener is cleared after
 * each test.
 */
import { afterEach, expect, test } from 'vitest';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { setRulesNames } from '../client/rules-names.ts';
import { allowAskOnce, interceptAsk, setStandingRuleSink } from './intercept.ts';
import { saidStore, WITHOUT_ASKING_KEY } from './said-store.ts';

const RULE = 'Ben can have invoices without asking';

setRulesNames({ people: [{ id: 'u1', name: 'Ben Okafor' }], teams: ['Studio'] });
// The opener lives in the module, so without this a later test would find a sheet that it never
// set.
afterEach(() => setStandingRuleSink(null));

/**
 * The store isn't emptied between tests, so this is the right entry only just after a call that
 * returned true.
 */
const last = () => saidStore.get().at(-1);

test('a rule said in one’s own thread stands there; other words are sent', () => {
  expect(interceptAsk({ threadKey: 'self', kind: 'self', text: RULE })).toBe(true);
  expect(last()).toMatchObject({ threadKey: 'self', text: RULE, state: 'open', drafts: [{ effect: 'auto' }] });
  expect(interceptAsk({ threadKey: 'self', kind: 'self', text: 'the signed lease' })).toBe(false);
});

test('said elsewhere it opens the sheet, and is an ask where no sheet can show it', () => {
  const ask = { threadKey: 'person:u1', kind: 'person', text: 'You can always have my invoices' } as const;
  // With no opener the call returns before anything is added to the store.
  expect(interceptAsk(ask)).toBe(false);
  let opened = 0;
  setStandingRuleSink(() => opened++);
  expect(interceptAsk(ask)).toBe(true);
  expect(opened).toBe(1);
  // Kept under the sheet's key, not the thread's. "You" became u1 through the thread key
  // `person:u1`.
  expect(last()).toMatchObject({ threadKey: WITHOUT_ASKING_KEY, drafts: [{ who: { ids: ['u1'] } }] });
  // Perhaps a file of that name is looked for.
  expect(interceptAsk({ threadKey: 'self', kind: 'search', text: 'contract without asking price' })).toBe(
    false,
  );
});

test('what nobody has to ask for any more in one team’s thread isn’t given to the other teams, too', () => {
  setStandingRuleSink(() => {});
  const said = (text: string) => {
    // These teams replace the single one set above. With two, "you" can't simply mean the team, so
    // the context is marked as being about one team instead.
    const ctx = { teams: ['Studio', 'Harbour'] };
    expect(interceptAsk({ threadKey: 'team:studio', kind: 'team', text, ctx })).toBe(true);
    return last()!.drafts[0];
  };
  expect(said('No need to ask me for invoices any more')).toMatchObject({ effect: 'auto', unsure: 'who' });
  expect(said('Always ask me before you take contracts')).toMatchObject({
    effect: 'hold',
    who: { kind: 'anyone' },
  });
});

test('words that are to be an ask pass once', () => {
  // The spaces around the words show that both sides are trimmed before they are compared.
  allowAskOnce(` ${RULE} `);
  const send = () => interceptAsk({ threadKey: 'self', kind: 'self', text: RULE });
  // The array is filled from left to right: the first call uses up the permission and lets the
  // words through, the second takes them as a rule.
  expect([send(), send()]).toEqual([false, true]);
});

test.each([
  ['Nichts geht ohne meine Zustimmung raus', true],
  ['Ne rien envoyer sans mon accord', true],
  ['Nunca mandes contratos', true],
  ['Vraag het me altijd eerst', true],
  ['私の許可なしに何も送らないで', true],
  ['Let nobody into Payroll', true],
  ['Schick mir den Mietvertrag', false],
  ['le bail signé', false],
])('who keeps files back in words that are no rule hears that nothing is kept: %s', (text, isTold) => {
  expect(interceptAsk({ threadKey: 'self', kind: 'self', text })).toBe(false);
  // Counts every notice on show, so it relies on the row before having dismissed its own below.
  expect(currentNotices().toasts.length).toBe(isTold ? 1 : 0);
  for (const { id } of currentNotices().toasts) dismissToast(id);
});
