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
  onSend(text: string): void;
  /** Gets what was written, so that nothing is lost. */
  onClose(text: string): void;
}

export function ListEditor({ env: { t }, begun, isBusy, onSend, onClose }: ListEditorProps): ReactNode {
  const [text, setText] = useState(begun);
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    const { length } = field.current!.value;
    field.current!.focus();
    field.current!.setSelectionRange(length, length);
  }, []);
  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const { ok, text: ask } = checkList(lines, new Date());
  const send = (): void => {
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
        onChange={({ target }) => setText(target.value)}
        onKeyDown={(event) => {
          if (event.nativeEvent.isComposing) return;
          if (event.key === 'Escape') onClose(ask);
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
          event.preventDefault();
          send();
        }}
      />
      <div className="tt-list-foot">
        <span role="status">{hintFor(lines.length, ok)}</span>
        <Button onClick={() => onClose(ask)}>{t('common.cancel')}</Button>
        <Button look="primary" busy={isBusy} disabled={!ok} onClick={send}>
          {t('teammate.asklist.send', { count: lines.length })}
        </Button>
      </div>
    </div>
  );

  function hintFor(count: number, isClear: boolean): string {
    if (count > LIST_MAX) return t('teammate.asklist.tooMany', { count: LIST_MAX });
    if (count < 2) return t('teammate.asklist.hint');
    return isClear ? '' : t('teammate.asklist.unclear');
  }
}
