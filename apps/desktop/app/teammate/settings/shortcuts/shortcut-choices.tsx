// The shortcuts that nobody else on this computer uses, to choose from.
import { type ReactNode, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { KeyCaps } from './key-caps.tsx';
import { capsText, shortcutCaps } from './shortcut-caps.ts';
import './shortcuts.css';

export interface ShortcutChoicesProps {
  free: readonly string[];
  /** Keys are drawn as on a Mac. */
  mac: boolean;
  /** Says what choosing it does. */
  useLabel(caps: string): string;
  /**
   * May return a promise: the buttons stay locked until it settles. A rejection is logged here and
   * goes no further, so the caller has to tell the person.
   */
  onPick(shortcut: string): unknown;
  center?: boolean;
  small?: boolean;
  testId?: string;
}

export function ShortcutChoices(props: ShortcutChoicesProps): ReactNode {
  // `useLabel` gets another name because it is called in a loop and after an early return, where
  // no hook may stand. It has to be a plain function.
  const { free, mac, useLabel: labelFor, onPick, center, small, testId = 'tm-shortcut-choices' } = props;
  // The shortcut that is being set, or null. Its button is busy and all of them are disabled, so a
  // second choice can't start meanwhile.
  const [picking, setPicking] = useState<string | null>(null);
  if (free.length === 0) return null;
  const pick = async (shortcut: string): Promise<void> => {
    setPicking(shortcut);
    try {
      await onPick(shortcut);
    } catch (error) {
      log.warn('[shortcut-clash] pick failed', { code: errCode(error) });
    }
    // Reached after a failure too, since the catch ends the error; otherwise the buttons would
    // stay disabled.
    setPicking(null);
  };
  return (
    <div className="tt-shortcuts" data-center={center} data-small={small} data-testid={testId}>
      {free.map((shortcut) => {
        const caps = shortcutCaps(shortcut, mac);
        return (
          <Button
            key={shortcut}
            look="outline"
            aria-label={labelFor(capsText(caps, mac))}
            data-accel={shortcut}
            busy={picking === shortcut}
            disabled={picking !== null}
            onClick={() => pick(shortcut)}
          >
            <KeyCaps caps={caps} />
          </Button>
        );
      })}
    </div>
  );
}

const log = createLogger('teammate');
