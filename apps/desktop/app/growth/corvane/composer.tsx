// Where a message to the ad agent is written. Enter sends it, and with Shift begins a line. While an answer arrives, people
// write on.
import { ArrowUp } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { RequestField } from '../../core/kit/request/request-field.tsx';

export interface ComposerProps {
  draft: string;
  /** An answer is arriving. */
  isBusy: boolean;
  onDraft(text: string): void;
  onSend(text: string): void;
}

export function Composer({ draft, isBusy, onDraft, onSend }: ComposerProps): ReactNode {
  const field = useRef<HTMLTextAreaElement>(null);
  const typed = useRef(draft);
  useAskBeforeLeaving(draft.trim() !== '');
  // A message that was begun elsewhere, or came back, is to be gone on with; whoever is writing in another field stays there.
  useEffect(() => {
    if (draft === typed.current) return;
    typed.current = draft;
    if (draft && !(document.activeElement instanceof HTMLInputElement)) field.current?.focus();
  }, [draft]);
  const text = draft.trim();
  const send = (): void => {
    if (!text || isBusy) return;
    typed.current = '';
    onSend(text);
  };
  return (
    <form
      className="cv-composer"
      onSubmit={(event) => {
        event.preventDefault();
        send();
      }}
    >
      <RequestField
        ref={field}
        value={draft}
        placeholder="Ask about the ads"
        aria-label="Message to Corvane"
        onChange={({ target }) => {
          typed.current = target.value;
          onDraft(target.value);
        }}
        onSend={send}
      />
      <IconButton type="submit" look="primary" label="Send" busy={isBusy} aria-disabled={!text || undefined}>
        {!isBusy && <ArrowUp size={18} aria-hidden="true" />}
      </IconButton>
    </form>
  );
}
