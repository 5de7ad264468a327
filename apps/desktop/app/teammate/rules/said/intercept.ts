// Takes a sentence that reads as a rule off the road of asks, before it is sent. A rule that was said in one's own thread stands
// there, any other in the sheet of what goes without asking.

import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { AskToIntercept } from '../../thread/extensions/extension.ts';
import { rulesNames } from '../client/rules-names.ts';
import { parseRule } from '../reading/parse-rule.ts';
import type { RuleContext, RuleReading, RuleWho } from '../reading/rule-draft.ts';
import { keepsElsewhere, seemsToKeep } from '../reading/words/elsewhere.ts';
import { ruleExample } from './rule-example.ts';
import { saidStore, WITHOUT_ASKING_KEY } from './said-store.ts';

const log = createLogger('ruleux');

let askedOnce: string | null = null;
let openSheet: (() => void) | null = null;

/** The next time that these words are sent, they are an ask. */
export function allowAskOnce(words: string): void {
  askedOnce = words.trim();
}

/** What opens the sheet where rules are said; null while there is none. */
export function setStandingRuleSink(open: (() => void) | null): void {
  openSheet = open;
}

/** True when the words were taken as a rule: then nothing is sent. */
export function interceptAsk({ threadKey, kind, text, ctx }: AskToIntercept): boolean {
  if (askedOnce !== null && askedOnce === text.trim()) {
    askedOnce = null;
    return false;
  }
  const began = performance.now();
  const context = { ...rulesNames(), ...(ctx as RuleContext | undefined) };
  const { isRule, drafts } = looksLikeRule(text, kind, withYou(threadKey, context));
  const isElsewhere = kind !== 'self';
  if (!isRule && !isElsewhere) tellWhatIsNotKept(text);
  if (!isRule || (isElsewhere && !openSheet)) return false;
  const { id } = saidStore.add(isElsewhere ? WITHOUT_ASKING_KEY : threadKey, text, drafts);
  if (isElsewhere) openSheet?.();
  if (log.isEnabled('debug')) {
    log.debug('[ruleux] rule recognised', {
      id: id.slice(0, 8),
      drafts: drafts.length,
      effects: drafts.map(({ effect }) => effect).join(','),
      ms: Number((performance.now() - began).toFixed(1)),
    });
  }
  return true;
}

/** It is looked for as an ask, and nothing is kept back: whoever has said so must know. */
function tellWhatIsNotKept(text: string): void {
  const isInOther = keepsElsewhere(text);
  if (!isInOther && !seemsToKeep(text)) return;
  const example = ruleExample('en', 'tmo.rules.ownExample');
  const told = isInOther
    ? translateStandalone('teammate.w3.ruleux.say.inEnglish', { example })
    : translateStandalone('teammate.w3.ruleux.say.unclear');
  showToast(told, { kind: 'warning' });
}

/** For the composer of somebody else's thread, which holds such words back once. */
export function looksLikeStandingRule(words: string): RuleReading {
  return parseRule(words, rulesNames());
}

/** Where others are asked, or files are searched, words that may be meant so are no rule. */
function looksLikeRule(text: string, kind: AskToIntercept['kind'], context: RuleContext): RuleReading {
  const reading = parseRule(text, context);
  const isDoubtful = reading.drafts.some(({ unsure }) => unsure === 'now-or-rule');
  return kind !== 'self' && isDoubtful ? { isRule: false, drafts: [] } : reading;
}

/** "You" is whoever the thread is with. */
function withYou(threadKey: string, context: RuleContext): RuleContext {
  const [kind, id] = threadKey.split(/:(.*)/s);
  const { people = [], firms = [], teams = [] } = context;
  const one = (entries: typeof people, whoKind: 'people' | 'firm'): RuleWho | undefined => {
    const found = entries.find((entry) => entry.id === id);
    return found && { kind: whoKind, ids: [found.id], names: [found.name] };
  };
  const you = {
    person: one(people, 'people'),
    conn: one(firms, 'firm'),
    team: teams.length > 1 ? undefined : ({ kind: 'team' } as const),
  }[kind!];
  if (!you && kind === 'team') return { ...context, isToOneTeam: true };
  return you ? { ...context, you } : context;
}
