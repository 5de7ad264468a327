// Reads one clause of a rule: what it does, to whom it speaks, and of which files.

import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import { fold } from '#shared/text/fold.ts';
import { barred, effectOf } from '../cues.ts';
import { normaliseDraft } from '../normalise.ts';
import { namesNothing, quickQuestion } from '../open-question.ts';
import type { RuleContext, RuleDraft, RuleWho } from '../rule-draft.ts';
import { languageOf } from '../words/languages.ts';
import type { ClauseReader } from './clause-reader.ts';
import { stranger } from './mentions.ts';
import { receiversIn } from './receivers.ts';
import { thingsIn } from './things.ts';

/** One draft for each kind of thing that it names; none when it is no rule. `previous` is whom the clause before spoke of. */
export function clauseDrafts(
  clause: string,
  typed: string,
  context: RuleContext,
  previous: RuleWho | null,
): RuleDraft[] {
  const language = languageOf(clause);
  const said = effectOf(clause, language, previous !== null);
  if (!said) return [];
  const { effect } = said;
  // What is held or locked is so without its exceptions.
  const rest = effect === 'auto' ? said.rest : barred(said.rest, language.exceptions);
  if (effect === 'hold' && previous && language.rest.test(rest)) return [];
  const reader: ClauseReader = { clause: rest, typed, effect, language, context, previous };
  const receivers = receiversIn(reader);
  if (receivers.rest.search(language.toMe) >= 0) return [];
  // "…, at most 3 a day" is said of all that was named.
  const cap = language.cap.exec(receivers.rest) ?? language.cap.exec(fold(typed));
  const things = thingsIn(barred(receivers.rest, language.cap), reader);
  // "No need to ask me for invoices" is said to whoever reads it, and to nobody else.
  const listener = context.you ?? (context.isToOneTeam ? stranger('') : null);
  const freed = effect === 'auto' ? (previous ?? listener) : null;
  const who = receivers.who ?? freed ?? { kind: 'anyone' };
  const most = cap?.slice(1).find(Boolean) ?? '';
  const dailyCap = cap && clampCap(Number(most) || language.numbers.indexOf(most) + 1);
  return things.map((what) => {
    const draft = normaliseDraft({
      words: typed,
      effect,
      who,
      what,
      hard: effect === 'lock',
      ...(dailyCap && { dailyCap }),
    });
    const isAny = namesNothing(what) && rest.search(language.everything) < 0;
    const unsure = quickQuestion(draft) ?? (isAny ? 'what' : null);
    return unsure ? { ...draft, unsure } : draft;
  });
}
