// Under a file that went by itself: why, and what can still be done about it.
import type { ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { AutoSend, RulesClient, StandingRule } from '../client/types.ts';
import { RememberStyle } from '../pieces/remember-style.tsx';
import { GrantNoticeWords } from '../remember/grant-notice-words.tsx';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { ruleTitle } from '../words/rule-words.ts';

export interface AutoSentNoteProps {
  entry: AutoSend;
  rule: StandingRule | undefined;
  client: RulesClient;
  t: Translate;
  locale: string;
  /** Says why it went, where no rule of its own did that. */
  otherwise: ReactNode;
}

const log = createLogger('ruleux');

export function AutoSentNote({ entry, rule, client, t, locale, otherwise }: AutoSentNoteProps): ReactNode {
  const { targetId, state, downloaded } = entry;
  const name = firstOf(entry.requester);
  const act = useAction(
    'rule-sent',
    async (what: 'withdraw' | 'wrong') => {
      try {
        // False: it is there already, which the next reading tells.
        await client[what](targetId);
      } catch (error) {
        log.warn(`[ruleux] ${what} failed`, { code: errCode(error) });
        throw error;
      }
    },
    () => t('teammate.w3.ruleux.error'),
  );
  if (state !== 'sent') {
    return (
      <p className="ru-went" role="status" data-testid="auto-sent" data-state={state}>
        <RememberStyle />
        {t(`teammate.remember.sent.${state}`, { name, file: entry.title })}
      </p>
    );
  }
  const way = downloaded ? 'wrong' : 'withdraw';
  return (
    <p className="ru-went" data-testid="auto-sent" data-state={state}>
      <RememberStyle />
      <span>
        {rule?.grant ? (
          <GrantNoticeWords rule={{ ...rule, grant: rule.grant }} entry={entry} t={t} />
        ) : rule ? (
          <>
            {t('teammate.remember.notice.lead', { file: entry.title, who: name })}{' '}
            <button type="button" className="ru-link" onClick={() => withoutAskingSheet.open(rule.id)}>
              {ruleTitle(t, locale, rule)}
            </button>
          </>
        ) : (
          otherwise
        )}
        {/* What it says is so no more. */}
        {rule?.on === false && ` ${t('teammate.remember.notice.off')}`}
      </span>{' '}
      <span aria-hidden="true">·</span>{' '}
      <button type="button" className="ru-link" disabled={act.isBusy} onClick={() => void act.run(way)}>
        {t(`teammate.remember.sent.act.${way}`)}
      </button>
      {act.failure && <span role="alert">{act.failure}</span>}
    </p>
  );
}
