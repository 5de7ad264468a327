// Which features of the editor work for this person on the page that is open.
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { isTouchOnly } from '../../core/kit/media-query.ts';
import { useWritingSuggestionsKnown } from '../../editor/writing/writing-suggestions.ts';
import { rowCallId } from '../../generation/elements/menu-rows.ts';
import type { MomentFacts } from '../moment-host.ts';
import type { IntroAbilities } from './cards.ts';

/** `isAsked`: somebody wants to know, and what isn't known yet is looked up. */
export function useAbilities({ user, video }: MomentFacts, isAsked: boolean): IntroAbilities {
  const areWanted = useWritingSuggestionsKnown(isAsked && aiCallOffered(AC_CALL.sentence));
  const makes = (kind: string, source?: string): boolean => aiCallOffered(rowCallId({ kind, source }));
  return {
    touchOnly: isTouchOnly(),
    isGuest: user?.isGuest === true,
    suggestions: aiCallOffered(AC_CALL.sentence) ? areWanted : false,
    making: video && makes('image', 'generate'),
    // On this computer nobody sends answers.
    answers: makes('quiz') && !isLocalContext(),
  };
}
