// Where a person writes to Vyr. What stands in it is the open conversation's draft (`store/drafts`): it survives whatever else
// they look at meanwhile.
import { Square } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { growToFit } from '../../create/composer/composer-keys.ts';
import { chat, liveTurns, threadKey } from '../store/chat-store.ts';
import { changeDraft, drafts, EMPTY_DRAFT } from '../store/drafts.ts';
import { canSend } from './attachments.ts';
import { SendArrow } from './send-arrow.tsx';
import './dock.css';

export interface ChatDockProps {
  /** Of the workspace that the conversation belongs to. */
  slug: string;
  /** Sends the draft; only called when there is something to send and nothing under way. */
  onSend(): void;
  /** Ends the reply that is being written. */
  onStop(): void;
  placeholder?: string;
}

/** Puts the caret into the field, as after a chip was chosen. */
export function focusDock(): void {
  document.querySelector<HTMLTextAreaElement>('[data-chat-field]')?.focus();
}

export function ChatDock({ onSend, onStop, placeholder }: ChatDockProps): ReactNode {
  const { t } = useTranslation();
  const key = useStore(chat, threadKey);
  const draft = useStore(drafts, (all) => all.get(key) ?? EMPTY_DRAFT);
  const isReplying = useStore(liveTurns, (turns) => turns.get(key)?.done === false);
  const field = useRef<HTMLTextAreaElement>(null);
  const mayPress = canSend(draft) && !isReplying;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field grows with its text.
  useLayoutEffect(() => {
    if (field.current) growToFit(field.current);
  }, [draft.text]);

  const press = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && isReplying) {
      event.preventDefault();
      onStop();
    }
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (mayPress) onSend();
  };

  return (
    <div className="cht-dock">
      <div className="cht-box">
        <textarea
          ref={field}
          rows={1}
          dir="auto"
          data-chat-field=""
          data-testid="chat-field"
          aria-label={t('chat.composer.field')}
          placeholder={placeholder ?? t('chat.composer.placeholder')}
          value={draft.text}
          onChange={({ target }) => changeDraft(key, { text: target.value, refusal: null })}
          onKeyDown={press}
        />
        {isReplying ? (
          <IconButton look="outline" label={t('chat.composer.stop')} testId="chat-stop" onClick={onStop}>
            <Square size={14} fill="currentColor" aria-hidden="true" />
          </IconButton>
        ) : (
          <IconButton
            look="primary"
            label={t('chat.composer.send')}
            testId="chat-send"
            disabled={!mayPress}
            onClick={onSend}
          >
            <SendArrow />
          </IconButton>
        )}
      </div>
    </div>
  );
}
