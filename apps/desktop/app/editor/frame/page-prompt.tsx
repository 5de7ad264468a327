// The box over the page in which a person asks Vyr to change all of it. At rest it is a small button.
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { fold } from '#shared/text/fold.ts';
import { useUnsentText } from '../../core/form/unsent-text.ts';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { liftsToasts } from '../../core/kit/place/toast-obstacle.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { SendButton } from '../popup/ask-vyr.tsx';
import { thisOpening } from './page-opening.ts';
import './page-prompt.css';

const IDEAS = ['shorter', 'translate', 'friendlier', 'structure', 'spelling', 'pictures', 'summary'];
/** Fewer letters than this could become anything. */
const HINTS_FROM = 3;

export function PagePrompt({
  isBusy,
  onAIPageEdit,
}: {
  /** Some AI work is running. */
  isBusy: boolean;
  /** False: nothing comes of it, and the person has been told why. */
  onAIPageEdit(prompt: string): boolean;
}): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  // Until it goes, another page may be open already.
  const [page] = useState(thisOpening);
  const [prompt, setPrompt] = useUnsentText(`page ${page.filePath}`);
  const [isOpen, setOpen] = useState(prompt !== '');
  const rest = restOfIdea(
    prompt,
    IDEAS.map((idea) => t(`pagePrompt.idea.${idea}`)),
  );
  const canRun = prompt.trim() !== '' && !isBusy;
  const run = () => {
    if (!canRun) return;
    if (onAIPageEdit(prompt.trim())) setPrompt('');
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    event.stopPropagation();
    const { key, shiftKey, nativeEvent, currentTarget: input } = event;
    const isAtEnd = input.selectionStart === prompt.length && input.selectionEnd === prompt.length;
    if (key === 'Escape') {
      event.preventDefault();
      if (prompt.trim()) return;
      setPrompt('');
      setOpen(false);
      input.blur();
    } else if (rest && !shiftKey && (key === 'Tab' || (key === 'ArrowRight' && isAtEnd))) {
      event.preventDefault();
      setPrompt(prompt + rest);
    } else if (key === 'Enter' && !nativeEvent.isComposing) {
      run();
    }
  };

  return (
    <div
      // It comes back after Vyr’s work, together with the notice about that.
      ref={liftsToasts}
      className="pp-box"
      data-open={isOpen || undefined}
      data-lx-floats="page-prompt"
      data-toast-avoid=""
      data-testid="page-prompt"
      onClick={() => field.current?.focus()}
    >
      <AiMark size={18} tone="brand" state={isBusy ? 'working' : 'idle'} />
      <span className="pp-line">
        <input
          ref={field}
          value={prompt}
          placeholder={t(isOpen ? 'pagePrompt.placeholder' : 'pagePrompt.short')}
          aria-label={t('pagePrompt.placeholder')}
          aria-description={rest ? t('pagePrompt.hint', { text: prompt + rest }) : undefined}
          autoComplete="off"
          onChange={(event) => setPrompt(event.target.value)}
          onFocus={() => setOpen(true)}
          onBlur={() => setOpen(prompt.trim() !== '')}
          onKeyDown={onKeyDown}
        />
        {rest && (
          <span className="pp-ghost" aria-hidden="true">
            <span>{prompt}</span>
            {rest}
          </span>
        )}
      </span>
      {isOpen && <SendButton label={t('pagePrompt.send')} disabled={!canRun} onClick={run} />}
    </div>
  );
}

/** What is missing of the first idea that begins as the person does; empty when none does. */
function restOfIdea(prompt: string, ideas: readonly string[]): string {
  const begun = fold(prompt);
  if (prompt.length < HINTS_FROM) return '';
  const idea = ideas.find((each) => fold(each).startsWith(begun) && each.length > prompt.length);
  return idea?.slice(prompt.length) ?? '';
}
