// At the end of a row: stops its rule, and takes that back.
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { useFocusAfterUndo } from '../pieces/use-focus-after-undo.ts';
import type { GrantStop } from './use-grant-stop.ts';

export interface StopControlProps {
  stop: GrantStop;
  t: Translate;
  /** What is stopped, for those who only hear the button. */
  label: string;
  /** Gets the keyboard when the undo goes away. */
  line: RefObject<HTMLElement | null>;
  /** Says what has become of it. */
  announce(text: string): void;
  /** What is said once it is stopped. */
  stopped: string;
}

export function StopControl({ stop, t, label, line, announce, stopped }: StopControlProps): ReactNode {
  const { state, busy, canUndo, failed } = stop;
  const undo = useRef<HTMLButtonElement>(null);
  const before = useRef(state);
  const isUndoShown = state === 'stopped' && canUndo;
  useFocusAfterUndo(isUndoShown, undo, line);
  useEffect(() => {
    const was = before.current;
    before.current = state;
    if (was === state) return;
    if (state === 'stopped') announce(stopped);
    // The pressed button is gone: what takes its place has the keyboard.
    const { activeElement: now, body } = document;
    if (was === 'stopping' && (!now || now === body)) (undo.current ?? line.current)?.focus();
  }, [state, announce, stopped, line]);
  useEffect(() => {
    if (failed) announce(t('teammate.w3.ruleux.error'));
  }, [failed, announce, t]);
  return (
    <div className="ru-control">
      {state === 'on' && (
        <Button
          look="outline"
          disabled={busy}
          aria-label={`${t('teammate.remember.stop')}: ${label}`}
          testId="rule-stop"
          onClick={() => void stop.stop()}
        >
          {t('teammate.remember.stop')}
        </Button>
      )}
      {state === 'stopping' && <span className="ru-quiet">{t('teammate.remember.stopping')}</span>}
      {isUndoShown && (
        <Button ref={undo} look="outline" disabled={busy} testId="rule-undo" onClick={() => void stop.undo()}>
          {t('teammate.remember.undo')}
        </Button>
      )}
      {failed && <span className="ru-failed">{t('teammate.w3.ruleux.error')}</span>}
    </div>
  );
}
