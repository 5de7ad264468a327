/*
 * Draws a button that asks the host to move the program, and says beside it why a move didn't
 * happen. The host is reached only through `move`, whose outcome is a plain word. Success leaves
 * the button busy, while another outcome or a thrown error frees it for a new try.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';

const log = createLogger('teammate');

export interface MoveButtonProps {
  t: Translate;
  move(): Promise<{ outcome: string }>;
}

/** Moves the program among the system's others. It ends here then, and begins there. */
export function MoveButton({ t, move }: MoveButtonProps): ReactNode {
  const [isMoving, setMoving] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const run = async (): Promise<void> => {
    setMoving(true);
    setProblem(null);
    try {
      const { outcome } = await move();
      // Returns with `isMoving` still true, so the button can't be pressed again while the program
      // ends.
      if (outcome === 'moved' || outcome === 'opened-existing') return;
      setProblem(t(outcomeKey(outcome)));
    } catch (error) {
      log.warn('[tiravel-version] move failed', { message: String((error as Error).message).slice(0, 80) });
      setProblem(t('teammate.app.update.moveFailed'));
    }
    setMoving(false);
  };
  return (
    <>
      <Button busy={isMoving} onClick={run}>
        {t('teammate.app.update.move')}
      </Button>
      {problem && <span role="alert">{problem}</span>}
    </>
  );
}

/**
 * An outcome unknown here counts as failed, so a new word from the host still gets a message.
 */
function outcomeKey(outcome: string): string {
  if (outcome === 'busy') return 'teammate.app.update.moveBusy';
  if (outcome === 'cancelled') return 'teammate.app.update.moveCancelled';
  return 'teammate.app.update.moveFailed';
}
