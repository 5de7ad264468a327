// The verbs of the computer that keeps the rules. An older one has another way for some of them: once it has refused a verb, that
// way is taken at once.
import type {
  EngineRule,
  NewEngineRule,
  RuleSource,
  RulesVerbs,
} from '#shared/teammate/standing/engine-records.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { listIn } from './read-records.ts';
import { isMissingVerb } from './refusals.ts';

export type CallRules = (verb: string, argument?: unknown) => Promise<unknown>;

type Argument<Verb extends keyof RulesVerbs> = Parameters<RulesVerbs[Verb]>[0];

export interface RulesDialect {
  /** Answers the rules that are in force by it. */
  add(rules: readonly NewEngineRule[], source: RuleSource): Promise<unknown[]>;
  /** Nothing that it answers has been looked at. */
  call<Verb extends keyof RulesVerbs>(verb: Verb, argument?: Argument<Verb>): Promise<unknown>;
}

const log = createLogger('ruleux');

export function rulesStreamDialect(call: CallRules): RulesDialect {
  const refused = new Set<string>();

  async function run<T>(verb: string, first: () => Promise<T>, other?: () => Promise<T>): Promise<T> {
    if (refused.has(verb) && other) return other();
    try {
      return await first();
    } catch (error) {
      if (!isMissingVerb(error) || !other) throw error;
      refused.add(verb);
      log.debug('[ruleux] engine refuses a verb; using the other name', { verb });
      return other();
    }
  }

  /** Without a verb that also stops what is on its way, the rule is at least off. */
  const OTHERS: { [Verb in keyof RulesVerbs]?: (argument: never) => Promise<unknown> } = {
    async stop({ id }: Argument<'stop'>) {
      await call('update', { id, patch: { enabled: false } });
      return { reach: 'here' };
    },
  };

  return {
    async add(rules, source) {
      const words = rules.find((rule) => rule.words)?.words ?? '';
      const said = {
        rules,
        words,
        source: source === 'onboarding' || source === 'suggested' ? source : 'said',
      };
      const answer = Object(await run('add', () => call('add', said))) as { rules?: unknown; added?: unknown };
      const added = listIn(answer.added).filter((id) => typeof id === 'string');
      return listIn(answer.rules).filter((rule) => added.includes((Object(rule) as Partial<EngineRule>).id!));
    },
    call(verb, argument) {
      const other = OTHERS[verb];
      return run(verb, () => call(verb, argument), other && (() => other(argument as never)));
    },
  };
}
