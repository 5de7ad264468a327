// Asks for a link, a code or a name, and joins the workspace behind it.
import { type KeyboardEvent, type ReactNode, useEffect, useId, useState } from 'react';
import {
  type HandleSuggestion,
  type JoinedWorkspace,
  type JoinOutcome,
  joinByHandle,
  suggestHandle,
  tryCode,
} from '../../accounts/gates/joining/join-workspace.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { onOpenWorkspace } from './switch-workspace.ts';
import './join-workspace.css';

/**
 * Lets a person type a link, code or name and join the workspace behind it. Typing feeds a delayed
 * lookup that may offer one matching workspace; taking the offer turns it into a chip, which then
 * decides what is submitted. The answer either closes the dialog and opens the workspace, or stays
 * in state as a waiting notice or a problem under the field.
 */
const SUGGEST_AFTER_MS = 200;
/**
 * Counted after trimming: "ab " has two characters and asks nothing, "abc" is looked up.
 */
const SHORTEST_ASKED = 3;

export function JoinWorkspaceOverlay({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  // The suggestion that was taken. Any edit of the field clears it.
  const [chip, setChip] = useState<HandleSuggestion | null>(null);
  const [isBusy, setBusy] = useState(false);
  // Joining is left out of the type because it closes the dialog instead of being shown.
  const [outcome, setOutcome] = useState<Exclude<JoinOutcome, { kind: 'joined' }> | null>(null);
  // A taken chip passes an empty text, or the handle put into the field would be looked up again.
  const [offer, dropOffer] = useSuggestion(chip ? '' : text);
  const [fieldId, sayId] = [useId(), useId()];

  const finishJoined = (workspace: JoinedWorkspace): void => {
    onClose();
    void onOpenWorkspace(workspace);
    showToast(t('workspace.joined', { name: workspace.name }), { kind: 'success' });
  };
  const submitJoinWorkspace = async (): Promise<void> => {
    const handle = (chip?.handle ?? text).trim();
    // The button stays enabled during a request, so this check is what stops a second click or
    // Enter from submitting twice.
    if (!handle || isBusy) return;
    setBusy(true);
    setOutcome(null);
    // Typed text is tried as a code first, and only null leads on to the name. Any other outcome,
    // an error included, is final. A chip skips the code.
    const answer = (chip ? null : await tryCode(text)) ?? (await joinByHandle(handle));
    setBusy(false);
    if (answer.kind === 'joined') finishJoined(answer.workspace);
    else setOutcome(answer);
  };
  const takeOffer = (taken: HandleSuggestion): void => {
    setChip(taken);
    setText(taken.handle);
    // Clears the offer in the same render, so it never shows beside the chip.
    dropOffer();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    // With an offer showing, the first Enter takes it and a second one submits. Without an offer,
    // Tab returns before preventDefault and moves the focus as usual.
    if (offer && ['Tab', 'ArrowRight', 'Enter'].includes(event.key)) takeOffer(offer);
    else if (event.key === 'Enter') void submitJoinWorkspace();
    else return;
    event.preventDefault();
  };
  const isAsked = outcome?.kind === 'asked';
  // The service's own message wins over the translated key.
  const problem = outcome?.kind === 'error' ? (outcome.message ?? t(outcome.key)) : '';
  return (
    <QuietDialog
      title={t('workspace.joinTitle')}
      subtitle={isAsked ? undefined : t('workspace.joinBody')}
      testId="join-workspace"
      onClose={onClose}
      footer={
        isAsked ? (
          <QuietPrimary onClick={onClose}>{t('common.close')}</QuietPrimary>
        ) : (
          <>
            <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
            <QuietPrimary
              disabled={!text.trim()}
              aria-busy={isBusy || undefined}
              onClick={() => void submitJoinWorkspace()}
            >
              {t('workspace.join')}
            </QuietPrimary>
          </>
        )
      }
    >
      {isAsked ? (
        <div role="status">
          <p>{t('workspace.joinRequested')}</p>
          <p className="jw-next">{t('workspace.joinTellAdmin')}</p>
        </div>
      ) : (
        <QuietField label={t('workspace.joinField')} htmlFor={fieldId}>
          <input
            id={fieldId}
            className={quietInputClass}
            data-autofocus=""
            autoComplete="off"
            autoCapitalize="none"
            spellCheck={false}
            value={text}
            aria-invalid={problem ? true : undefined}
            aria-describedby={sayId}
            onChange={(event) => {
              setText(event.target.value);
              setChip(null);
              setOutcome(null);
            }}
            onKeyDown={onKeyDown}
          />
          <div id={sayId} className="jw-below" aria-live="polite">
            {problem && <span className="jw-problem">{problem}</span>}
            {!problem && chip && <span className="jw-chip">{chip.name}</span>}
            {!problem && offer && (
              <button type="button" className="jw-offer" onClick={() => takeOffer(offer)}>
                {offer.name} <kbd>Tab</kbd>
              </button>
            )}
          </div>
        </QuietField>
      )}
    </QuietDialog>
  );
}

/** A workspace whose name begins like what was typed, once the person pauses. */
function useSuggestion(typed: string): [offer: HandleSuggestion | null, drop: () => void] {
  const [offer, setOffer] = useState<HandleSuggestion | null>(null);
  const name = typed.trim();
  useEffect(() => {
    setOffer(null);
    // Text with a slash, such as a pasted link, is not looked up as a name.
    if (name.length < SHORTEST_ASKED || name.includes('/')) return;
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      const found = await suggestHandle(name, stop.signal);
      // An answer that comes after the text has changed must not replace the newer state.
      if (!stop.signal.aborted) setOffer(found);
    }, SUGGEST_AFTER_MS);
    // Clearing the timer stops a lookup that hasn't begun, and aborting ends one under way. Typing
    // "acme" quickly thus asks once, 200 ms after the last key.
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [name]);
  return [offer, () => setOffer(null)];
}
