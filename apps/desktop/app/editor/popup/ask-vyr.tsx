// The part of the card in which a person asks Vyr to change what the card is about: a field, and requests that are made
// with one click.

import { ArrowUp } from 'lucide-react';
import type { ReactNode, RefObject } from 'react';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AiSuggestion } from './ai-suggestions.ts';

/**
 * The text belongs to the caller: each change goes out through `setPrompt`, and sending doesn't
 * clear the field here. While a request runs, the field is read-only rather than disabled, so it
 * can keep the focus.
 */
export function AskField(props: {
  field: RefObject<HTMLTextAreaElement | null>;
  prompt: string;
  isRunning: boolean;
  setPrompt(prompt: string): void;
  onRun(prompt: string): void;
}): ReactNode {
  const { field, prompt, isRunning, setPrompt, onRun } = props;
  const { t } = useTranslation();
  // Sending from the field checks this itself, while the button is held back by `disabled`. Spaces
  // alone don't count, and "  shorter " goes out as "shorter".
  const canRun = prompt.trim() !== '' && !isRunning;
  // `|| undefined` takes the attribute away when nothing runs; a plain false would be written out
  // as data-busy="false" and still match a selector for the bare attribute.
  return (
    <div className="lxp-ask" data-busy={isRunning || undefined}>
      <AiMark size={18} state={isRunning ? 'working' : 'idle'} tone="brand" />
      <RequestField
        ref={field}
        value={prompt}
        readOnly={isRunning}
        placeholder={isRunning ? t('contextMenu.working') : t('contextMenu.ask')}
        aria-label={t('contextMenu.ask')}
        data-testid="popup-prompt"
        onChange={(event) => setPrompt(event.target.value)}
        onSend={() => canRun && onRun(prompt.trim())}
      />
      <SendButton label={t('contextMenu.send')} disabled={!canRun} onClick={() => onRun(prompt.trim())} />
    </div>
  );
}

/** Stands at the end of every field whose text goes to Vyr. */
export function SendButton(props: { label: string; disabled: boolean; onClick(): void }): ReactNode {
  // `type="button"` keeps a click from submitting a form around it. The arrow is hidden from
  // screen readers, so `label` is the name they get.
  return (
    <button
      type="button"
      className="ds-button"
      data-icon-only=""
      data-look="primary"
      aria-label={props.label}
      disabled={props.disabled}
      onClick={props.onClick}
    >
      <ArrowUp size={16} aria-hidden="true" />
    </button>
  );
}

/**
 * `onPick` hands over the whole suggestion, not its text, because the caller needs `request` and
 * `isOpenEnded` to know what to send and whether to wait for more words.
 */
export function Suggestions(props: {
  suggestions: readonly AiSuggestion[];
  isRunning: boolean;
  onPick(suggestion: AiSuggestion): void;
}): ReactNode {
  const { t } = useTranslation();
  // Ids serve as keys, so none may occur twice in one list. The chips are disabled during a
  // request, so they can't start a second one.
  return (
    <ul className="lxp-suggestions" aria-label={t('contextMenu.suggestions')}>
      {props.suggestions.map((suggestion) => (
        <li key={suggestion.id}>
          <Chip small disabled={props.isRunning} onClick={() => props.onPick(suggestion)}>
            {t(suggestion.label)}
          </Chip>
        </li>
      ))}
    </ul>
  );
}
