// An action that needs a reason: a button opens a field for it, and nothing runs without one.
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import './pieces.css';

export interface ReasonActionProps {
  label: string;
  placeholder?: string;
  danger?: boolean;
  /** Asks once more before it runs. */
  confirm?: { title: string; body: string; confirmLabel: string };
  disabled?: boolean;
  busy?: boolean;
  /** When it fails, the reason stays; the caller says what has happened. */
  onRun(reason: string): unknown;
}

/**
 * Two faces of one component: the opener while closed, the field with its buttons while open. The
 * reason lives here, so a refusal or a failure leaves it in place, and only `close` empties it.
 */
export function ReasonAction(props: ReasonActionProps): ReactNode {
  const { label, placeholder, danger = false, confirm, disabled, onRun } = props;
  const [open, setOpen] = useState(false);
  const [reason, setReason] = useState('');
  const [isRunning, setRunning] = useState(false);
  const box = useRef<HTMLTextAreaElement>(null);
  const opener = useRef<HTMLButtonElement>(null);
  // Tells a field that has just closed from one that was never open. Without it, the opener would
  // grab the focus as soon as it is mounted.
  const wasOpen = useRef(false);
  const labelId = useId();
  const busy = props.busy || isRunning;

  useEffect(() => {
    if (open) box.current?.focus();
    else if (wasOpen.current) opener.current?.focus();
    wasOpen.current = open;
  }, [open]);

  const close = (): void => {
    setOpen(false);
    setReason('');
  };
  const run = async (): Promise<void> => {
    const given = reason.trim();
    // Stops blank reasons and a second run while one is under way, whatever the button's disabled
    // state.
    if (!given || busy) return;
    setRunning(true);
    try {
      const { body, ...more } = confirm ?? { body: '' };
      // The action counts as running while the dialog is open. Declining returns from here, past
      // `close`, and `finally` makes the buttons usable again.
      if (confirm && !(await showConfirmOverlay(body, { ...more, danger: true }))) return;
      // A rejection skips `close`, so the reason can be sent again. An `onRun` that returns no
      // promise counts as done at once.
      await onRun(given);
      close();
    } catch {
      // The caller has said why.
    } finally {
      setRunning(false);
    }
  };

  if (!open) {
    return (
      <Button
        ref={opener}
        look={danger ? 'danger' : 'plain'}
        disabled={disabled || busy}
        onClick={() => setOpen(true)}
      >
        {busy ? '…' : label}
      </Button>
    );
  }
  return (
    <div className="sa-reason" role="group" aria-labelledby={labelId}>
      <textarea
        ref={box}
        className="ds-field"
        rows={2}
        aria-label="Reason"
        placeholder={placeholder}
        value={reason}
        onChange={(event) => setReason(event.target.value)}
        onKeyDown={(event) => {
          // While an input method is composing, Escape belongs to it and must not throw the reason
          // away.
          if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
          // Keeps handlers further out, such as those of a box around it, from also reacting to
          // this Escape.
          event.stopPropagation();
          close();
        }}
      />
      <Button
        id={labelId}
        look={danger ? 'danger' : 'outline'}
        disabled={!reason.trim() || busy}
        onClick={() => void run()}
      >
        {busy ? '…' : label}
      </Button>
      <Button onClick={close}>Cancel</Button>
    </div>
  );
}
