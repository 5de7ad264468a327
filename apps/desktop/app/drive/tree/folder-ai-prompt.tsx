// A request to the AI about one folder, typed at the foot of the column. What is often asked completes itself.
import { ArrowUp, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

interface FolderAIPromptProps {
  folderName: string;
  onSend(request: string): void;
  onClose(): void;
}

/**
 * The order counts: the first suggestion that begins with the typed text wins.
 */
const SUGGESTIONS = ['tree.ai.overview', 'tree.ai.proofread', 'tree.ai.shorten'];

export function FolderAIPrompt({ folderName, onSend, onClose }: FolderAIPromptProps): ReactNode {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  const field = useRef<HTMLTextAreaElement>(null);
  // On an empty prompt, the first suggestion is all ghost.
  const suggestion = SUGGESTIONS.map((key) => t(key)).find((one) =>
    one.toLowerCase().startsWith(text.toLowerCase()),
  );
  // The match ignores case, but what was typed stays as it is: "che" before "Check spelling"
  // leaves "ck spelling" as the ghost, and taking it gives "check spelling".
  const ghost = suggestion?.slice(text.length) ?? '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: another folder is another question.
  useEffect(() => field.current?.focus(), [folderName]);

  // Blank text sends nothing. The field is not emptied here after sending.
  const send = (): void => {
    if (text.trim()) onSend(text.trim());
  };
  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>): void => {
    const { key, shiftKey, currentTarget } = event;
    // Escape leaves the field and goes on to the elements around it. Other keys stop here, or the
    // handlers around the prompt would act on typed letters.
    if (key === 'Escape') currentTarget.blur();
    else event.stopPropagation();
    // With Shift, Enter makes a new line and Tab moves the focus back. While an input method
    // composes, Enter confirms its word and must not send.
    if (shiftKey || event.nativeEvent.isComposing) return;
    // ArrowRight takes the ghost only from the end of typed text, elsewhere it moves the caret.
    // Tab takes it even in an empty prompt.
    const isAtEnd = text !== '' && currentTarget.selectionStart === text.length;
    if (ghost && (key === 'Tab' || (key === 'ArrowRight' && isAtEnd))) setText(text + ghost);
    else if (key === 'Enter') send();
    else return;
    // Reached only by keys that were used above. Otherwise Enter would also add a line, and Tab
    // would also leave the field.
    event.preventDefault();
  };
  const label = t('tree.ai.label', { folder: folderName });
  return (
    <section className="ft-ask">
      <h2 className="ft-heading" title={label}>
        {label}
      </h2>
      <IconButton label={t('common.close')} onClick={onClose}>
        <X size={16} aria-hidden="true" />
      </IconButton>
      <div className="ft-ask-text">
        <p aria-hidden="true">
          <span>{text}</span>
          {ghost}{' '}
        </p>
        <textarea
          ref={field}
          aria-label={label}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={onKeyDown}
        />
      </div>
      <IconButton look="primary" label={t('tree.ai.send')} disabled={!text.trim()} onClick={send}>
        <ArrowUp size={16} aria-hidden="true" />
      </IconButton>
    </section>
  );
}
