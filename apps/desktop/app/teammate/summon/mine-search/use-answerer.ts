// Answers a question out of the person's own files.
import { useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { OwnAnswer } from '../answers/own-answer.ts';

export interface Answerer {
  /** Whether there is an answer, which may be that the files don't say. */
  ask(line: string): Promise<boolean>;
  busy: boolean;
  last: OwnAnswer | null;
  forget(): void;
}

const log = createLogger('TeammateMine');

/** Null where files answer nothing. */
export function useAnswerer({ chat }: MineHost): Answerer | null {
  const [busy, setBusy] = useState(false);
  const [last, setLast] = useState<OwnAnswer | null>(null);
  if (!chat) return null;
  return {
    busy,
    last,
    forget: () => setLast(null),
    async ask(line) {
      const askedAt = Date.now();
      setBusy(true);
      try {
        setLast({ line, answer: await chat.ask(line), askedAt });
        return true;
      } catch (error) {
        log.warn('[mine-search] not answered', { code: errCode(error), len: line.length });
        setLast(null);
        return false;
      } finally {
        setBusy(false);
      }
    },
  };
}
