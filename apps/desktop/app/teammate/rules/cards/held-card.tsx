// Somebody has asked for a file that a rule keeps back: it goes only by a press.

import { Hand } from 'lucide-react';
import type { ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { HeldAsk, RulesClient } from '../client/types.ts';
import { AnswerFailed } from '../pieces/answer-failed.tsx';
import '../../thread/docks/pieces/option-row.css';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { heldLines } from '../words/suggestion-words.ts';

export interface HeldCardProps {
  /**
   * Drawn as it is given: after an answer the card changes only when the parent passes a newer
   * ask.
   */
  ask: HeldAsk;
  /** The person is asked about the file already, where they can look at it. */
  isAsked: boolean;
  client: RulesClient;
  t: Translate;
}

const log = createLogger('ruleux');

/**
 * A declined ask shrinks to one quiet line. Otherwise the file, the asker and a way to the rule
 * are shown, and the two answers only where the person isn't asked elsewhere.
 */
export function HeldCard({ ask, isAsked, client, t }: HeldCardProps): ReactNode {
  const { targetId, ref, title, requester, state, ruleId, isPrivate } = ask;
  const lines = heldLines(t, requester);
  // One action for both answers, so they share one busy state and one failure: while either is
  // under way, the other can't be given.
  const answer = useAction(
    'rule-held',
    async (act: 'sendAnyway' | 'notNow') => {
      // Caught only to log which answer failed and with what code. It is thrown on so that the
      // action fails too and AnswerFailed has something to show.
      try {
        // Sending needs the ref beside the target, while putting it off goes by the target alone.
        await (act === 'sendAnyway' ? client.sendAnyway(targetId, ref) : client.notNow(targetId));
      } catch (error) {
        log.warn('[ruleux] held ask not answered', { act, code: errCode(error) });
        throw error;
      }
    },
    () => t('teammate.w3.ruleux.error'),
  );
  // Has to come after useAction: React wants the same hooks at every render, and an ask can turn
  // to declined while the card is mounted.
  if (state === 'declined') return <p className="ru-quiet">{lines.declined}</p>;
  return (
    <section className="ru-card" data-testid="rule-held">
      <p>
        <Hand size={16} aria-hidden="true" /> {lines.title}
      </p>
      <h3 dir="auto">{title}</h3>
      {isPrivate && <span className="tt-private">{t('teammate.thread.looksPrivate')}</span>}
      <p className="ru-quiet">
        {lines.asker} ·{' '}
        <button type="button" className="ru-link" onClick={() => withoutAskingSheet.open(ruleId)}>
          {t('teammate.w3.ruleux.held.rule')}
        </button>
      </p>
      {!isAsked && (
        <div className="ru-acts">
          <Button look="outline" busy={answer.isBusy} onClick={() => void answer.run('sendAnyway')}>
            {t('teammate.w3.ruleux.held.sendAnyway')}
          </Button>
          <Button disabled={answer.isBusy} onClick={() => void answer.run('notNow')}>
            {t('teammate.w3.ruleux.held.notNow')}
          </Button>
        </div>
      )}
      <AnswerFailed failure={answer.failure} />
    </section>
  );
}
