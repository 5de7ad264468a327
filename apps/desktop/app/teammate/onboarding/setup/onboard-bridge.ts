// What is remembered of the first run, wherever it is kept: by the computer's own program, or else by the browser.
import { errCode } from '#shared/crypto/err-code.ts';
import type { NewEngineRule, RulesVerbs } from '#shared/teammate/standing/engine-records.ts';
import { expandTopics } from '#shared/teammate/standing/topics.ts';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { FIRST_RUN_KEY } from '../../../core/session/kept-of-person.ts';
import { w3InterceptAsk } from '../../thread/extensions/registry.ts';
import { type OnboardingMemory, readMemory } from '../state/memory.ts';
import type { RulesRequest } from '../state/rules-request.ts';

const log = createLogger('tm-onboard');

export const onboardBridge = {
  /** Null when it can't be read. */
  async memory(): Promise<OnboardingMemory | null> {
    try {
      const { teammateW3: w3 } = window;
      const kept = w3
        ? await w3.invoke('w3:onboard:memory')
        : JSON.parse(deviceStorage()?.getItem(FIRST_RUN_KEY) ?? '{}');
      return readMemory(kept);
    } catch (error) {
      log.warn('[tm-onboard] memory not read', { code: errCode(error) });
      return null;
    }
  },

  async remember(memory: OnboardingMemory): Promise<void> {
    try {
      const { teammateW3: w3 } = window;
      if (w3) await w3.invoke('w3:onboard:remember', memory);
      else deviceStorage()?.setItem(FIRST_RUN_KEY, JSON.stringify(memory));
    } catch (error) {
      log.warn('[tm-onboard] memory not kept', { code: errCode(error) });
    }
  },

  /**
   * What is to wait for its owner waits from now on. What they said in their words is never a rule by itself: it stands in
   * their own thread until they confirm it.
   */
  async sayRules({ topics, words }: RulesRequest): Promise<{ ok: boolean }> {
    try {
      const rules = topics.map((topic) => holdOf(expandTopics([topic])));
      const said: Parameters<RulesVerbs['add']>[0] = { rules, words: '', source: 'onboarding' };
      if (rules.length > 0) await window.teammateW3!.invoke('w3:rules:add', said);
      return { ok: !words || w3InterceptAsk({ threadKey: 'self', kind: 'self', text: words }) };
    } catch (error) {
      log.warn('[tm-onboard] rules not kept', { code: errCode(error), topics: topics.length });
      return { ok: false };
    }
  },
};

function holdOf(topics: string[]): NewEngineRule {
  const nothing = { words: '', families: [], folders: [], fileTypes: [], keywords: [], people: [] };
  return { ...nothing, effect: 'hold', topics, scope: { kind: 'anyone' }, source: 'onboarding' };
}
