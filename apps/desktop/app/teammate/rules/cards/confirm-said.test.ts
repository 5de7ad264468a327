/*
 * Sends parsed sentences through confirmSaid with the fake engine behind it. The client's save is
 * wrapped to note the words of each draft that reaches it, so a rule taken as already there shows
 * as a missing entry.
 */
import { expect, test } from 'vitest';
import { parseRule } from '../reading/parse-rule.ts';
import { createFakeEngine } from '../sample/engine.ts';
import { confirmSaid } from './confirm-said.ts';

test('what is said again isn’t made twice, but for a folder: another one may have its name by now', async () => {
  const engine = createFakeEngine({ seed: '' });
  const saved: string[] = [];
  const client: typeof engine = {
    ...engine,
    save(drafts, origin) {
      saved.push(...drafts.map(({ words }) => words));
      return engine.save(drafts, origin);
    },
  };
  const say = async (words: string) => {
    const { drafts } = parseRule(words, { people: [{ id: 'ben', name: 'Ben Carter' }], folders: ['Taxes'] });
    return (await confirmSaid(client, drafts, [])).ruleIds;
  };
  const receipts = 'Ben can have receipts without asking';
  const taxes = 'Never send anything from Taxes';
  // The second call saves nothing and still answers with the id of the rule that is there.
  expect(await say(receipts)).toEqual(await say(receipts));
  // The computer knows whether it is the same one.
  await say(taxes);
  await say(taxes);
  expect(saved).toEqual([receipts, taxes, taxes]);
});
