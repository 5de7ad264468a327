// The card of a check: it asks before the first one, goes through the issues one by one, and says how it ended.
import { BookPlus, Check, ChevronLeft, ChevronRight, CircleCheck } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { proofIssueId } from '#shared/documents/tool-commands.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { keepInPage } from '../../bar/press.ts';
import { useKeyboardInside } from '../keyboard-inside.ts';
import { ToolPanel } from '../tool-panel.tsx';
import type { ProofCard, ProofList } from './card-steps.ts';
import './proof-card.css';
import type { Proofreader } from './proofreader.ts';

/** In the workspace on this computer nothing is sent anywhere. */
function consentText(isAuto: boolean): string {
  // What comes back is a key for `t`, not the text itself.
  if (isLocalContext()) return isAuto ? 'docproof.consentAutoHere' : 'docproof.consentHere';
  return isAuto ? 'docproof.consentAuto' : 'docproof.consent';
}

/**
 * Holds no state of its own: `card.kind` picks one body, and each button calls the reader, which
 * puts another card into its store and so has this drawn again. A new kind of card needs its own
 * branch here, or the panel stays empty.
 */
export function ProofPanel({ card, reader }: { card: ProofCard; reader: Proofreader }): ReactNode {
  const { t } = useTranslation();
  const body = useRef<HTMLDivElement>(null);
  // The last argument is false for one card alone: the consent that the automatic check brings up.
  // That one comes without a request, while the person is typing; the others follow from a check
  // that was asked for.
  useKeyboardInside(body, card.kind, card.kind !== 'consent' || !card.auto);
  // Declining goes through `reader.close`, which for the automatic consent also turns the
  // spellcheck preference off. "Again" needs no text from here, because the error card carries the
  // words that were to be checked. In the done card, `fixed` 0 says that nothing was found, 1
  // takes the `_one` text and 3 the `_other` text.
  return (
    <ToolPanel title={t('docproof.title')} testId="proof-panel" onClose={reader.close}>
      <div
        ref={body}
        tabIndex={-1}
        className="prf"
        data-kind={card.kind}
        aria-live="polite"
        onMouseDown={keepInPage}
      >
        {card.kind === 'consent' && (
          <>
            <p>{t(consentText(card.auto))}</p>
            <div className="tlp-acts">
              <Button look="primary" testId="proof-agree" onClick={reader.agree}>
                {t('docproof.agree')}
              </Button>
              <Button onClick={reader.close}>{t('docproof.decline')}</Button>
            </div>
          </>
        )}
        {card.kind === 'checking' && (
          <p className="prf-busy">
            <span className="ds-spinner" aria-hidden="true" />
            {t('docproof.checking')}
          </p>
        )}
        {card.kind === 'list' && <Issue {...card} reader={reader} />}
        {card.kind === 'done' && (
          <>
            <p className="prf-done">
              <CircleCheck size={20} aria-hidden="true" />
              {card.fixed
                ? t(`docproof.fixed_${card.fixed === 1 ? 'one' : 'other'}`, { count: card.fixed })
                : t('docproof.nothing')}
            </p>
            <Button look="outline" onClick={reader.close}>
              {t('common.close')}
            </Button>
          </>
        )}
        {card.kind === 'error' && (
          <>
            <p>{card.message}</p>
            <Button look="outline" onClick={reader.again}>
              {t('docproof.again')}
            </Button>
          </>
        )}
      </div>
    </ToolPanel>
  );
}

/**
 * Needs a list that isn't empty and an `at` within it; the lookup below has no fallback.
 */
function Issue({ issues, at, reader }: ProofList & { reader: Proofreader }): ReactNode {
  const { t } = useTranslation();
  const issue = issues[at]!;
  // Choices name the issue by its id, not by its place. The reader looks the id up in the list as
  // it is at that moment, and does nothing if it is no longer there.
  const id = proofIssueId(issue);
  // Gives back a handler for one choice. `caret` is left out and so stays false, unlike for
  // choices that are made in the page itself.
  const choose = (choice: Parameters<Proofreader['choose']>[0]) => () => reader.choose(choice, id);
  // `at` counts from zero and is shown from one: 0 of 3 issues reads as 1 of 3, with "previous"
  // disabled, and 2 reads as 3 with "next" disabled. Adding to the dictionary is offered for
  // spelling alone. `dir="auto"` lets the document's words run in their own direction, whatever
  // the language of the interface.
  return (
    <>
      <div className="prf-place">
        <span data-testid="proof-place">{t('docproof.place', { at: at + 1, count: issues.length })}</span>
        <IconButton label={t('docproof.previous')} disabled={at === 0} onClick={() => reader.show(at - 1)}>
          <ChevronLeft size={16} aria-hidden="true" />
        </IconButton>
        <IconButton
          label={t('docproof.next')}
          disabled={at === issues.length - 1}
          onClick={() => reader.show(at + 1)}
        >
          <ChevronRight size={16} aria-hidden="true" />
        </IconButton>
      </div>
      <div className="tlp-row" data-testid="proof-issue">
        <p dir="auto">
          <del>{issue.original}</del> <ins>{issue.suggestion}</ins>
        </p>
        {issue.reason && <small dir="auto">{issue.reason}</small>}
      </div>
      <div className="prf-acts">
        <Button look="primary" testId="proof-accept" onClick={choose('accept')}>
          <Check size={15} aria-hidden="true" />
          {t('docproof.accept')}
        </Button>
        <Button look="outline" testId="proof-ignore" onClick={choose('ignore')}>
          {t('docproof.ignore')}
        </Button>
        <Button testId="proof-ignore-all" onClick={choose('ignoreAll')}>
          {t('docproof.ignoreAll')}
        </Button>
        {issue.kind === 'spelling' && (
          <Button testId="proof-add-word" onClick={choose('addWord')}>
            <BookPlus size={15} aria-hidden="true" />
            {t('docproof.addWord')}
          </Button>
        )}
      </div>
    </>
  );
}
