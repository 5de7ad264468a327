// Why an application is declined, or what has to change in it.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';

/**
 * Approving isn't among them: it opens no box, and `Decision` sends it with an empty reason.
 */
export type ReasonedAction = 'decline' | 'request-changes';

export interface ReasonBoxProps {
  action: ReasonedAction;
  reason: string;
  isBusy: boolean;
  onReason(typed: string): void;
  onSend(): void;
  onClose(): void;
}

/**
 * Keeps no text itself. Each keystroke goes out through `onReason` and comes back as `reason`, so
 * what was written outlasts this box being taken off the screen. Whether an empty reason will do
 * is decided in `onSend`, not here.
 */
export function ReasonBox({ action, reason, isBusy, onReason, onSend, onClose }: ReasonBoxProps): ReactNode {
  const isDecline = action === 'decline';
  const words = isDecline ? 'Reason for declining (optional)' : 'What needs to change?';
  return (
    <form
      className="pst-buttons"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) onSend();
      }}
    >
      <input
        className="ds-field"
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for it.
        autoFocus
        aria-label={words}
        placeholder={words}
        dir="auto"
        value={reason}
        onChange={({ target }) => onReason(target.value)}
        onKeyDown={(event) => {
          // While an input method is composing, as for Japanese, Escape belongs to it and cancels
          // the unfinished word. Closing then would throw away the whole reason, since `onClose`
          // empties the store it is kept in.
          if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
          event.preventDefault();
          onClose();
        }}
      />
      <Button
        look={isDecline ? 'danger' : 'plain'}
        data-tone={isDecline ? undefined : 'blue'}
        type="submit"
        disabled={isBusy}
      >
        {isDecline ? 'Decline' : 'Send back'}
      </Button>
      <Button disabled={isBusy} onClick={onClose}>
        Cancel
      </Button>
    </form>
  );
}
