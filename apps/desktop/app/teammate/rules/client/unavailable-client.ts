// Where nothing keeps rules: sentences are still read, and whatever would keep one fails.
import { parseRule } from '../reading/parse-rule.ts';
import { unavailableError } from './refusals.ts';
import type { PreviewTick, RulesClient } from './types.ts';

const fail = async (): Promise<never> => {
  throw unavailableError();
};

export const unavailableClient: RulesClient = {
  kind: 'none',
  parse: async (text, ctx) => parseRule(text, ctx),
  // biome-ignore lint/correctness/useYield: it fails when it is first read.
  async *preview(): AsyncGenerator<PreviewTick> {
    await fail();
  },
  list: async () => [],
  suggestions: async () => [],
  held: async () => [],
  autoSent: async () => [],
  activity: async () => ({ autoSent: 0, held: 0, askedYou: 0 }),
  save: fail,
  update: fail,
  remove: fail,
  restore: fail,
  answer: fail,
  sendAnyway: fail,
  notNow: fail,
  stopRule: fail,
  withdraw: fail,
  wrong: fail,
  subscribe: () => () => {},
};
