// Several documents are asked for at once: one on each line.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { checkList, LIST_MAX } from './list-ask.ts';

export interface ListEditorProps {
  env: Pick<ThreadEnv, 't'>;
  /** What the person has begun to write. */
  begun: string;
  isBusy: boolean;
  /** The ask as it would be now: it outlives the editor. */
  onChange(ask: string): void;
  onSend(ask: string): void;
  onClose(): void;
}

export function ListEditor({
  env: { t },
  begun,
  isBusy,
  onChange,
  onSend,
  onClose,
}: ListEditorProps): ReactNode {
  // `begun` is read once, at the start. The composer hands back the draft after each change, but
  // the draft has lost empty lines and outer spaces: "passport" with a new line behind it would
  // come back as "passport", and no second line could be begun.
  const [text, setText] = useState(begun);
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once, so that typing goes on behind what was begun and the caret isn't moved later.
  useEffect(() => {
    const { length } = field.current!.value;
    field.current!.focus();
    field.current!.setSelectionRange(length, length);
  }, []);
  const lines = linesOf(text);
  const { ok, text: ask } = checkList(lines, new Date());
  const send = (): void => {
    // The keyboard shortcut doesn't pass through the button, so its disabled and busy states have
    // to be checked here, too.
    if (ok && !isBusy) onSend(ask);
  };
  return (
    <div className="tt-list">
      <textarea
        ref={field}
        rows={4}
        dir="auto"
        aria-label={t('teammate.asklist.label')}
        placeholder={t('teammate.asklist.placeholder')}
        value={text}
        onChange={({ target: { value } }) => {
          setText(value);
          // The joined text is passed on even when the list can't be sent yet, so an unfinished
          // list is kept as the draft.
          onChange(checkList(linesOf(value), new Date()).text);
        }}
        onKeyDown={(event) => {
          // While an input method composes, Enter and Escape belong to it. Otherwise Enter alone
          // begins a new line, and Ctrl or Cmd with it sends.
          if (event.nativeEvent.isComposing) return;
          if (event.key === 'Escape') onClose();
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
          event.preventDefault();
          send();
        }}
      />
      <div className="tt-list-foot">
        <span role="status">{hintFor(lines.length, ok)}</span>
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button look="primary" busy={isBusy} disabled={!ok} onClick={send}>
          {t('teammate.asklist.send', { count: lines.length })}
        </Button>
      </div>
    </div>
  );

  function hintFor(count: number, isClear: boolean): string {
    // The count is judged first. What remains unclear at 2 to 12 lines includes a text that is too
    // long as a whole.
    if (count > LIST_MAX) return t('teammate.asklist.tooMany', { count: LIST_MAX });
    if (count < 2) return t('teammate.asklist.hint');
    return isClear ? '' : t('teammate.asklist.unclear');
  }
}

/**
 * Empty lines don't count: "passport", a blank line and " lease " make two lines.
 */
function linesOf(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}
