// A question in the search line is answered out of one's own files: "what is my passport number".
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { changeHints, noteUsed } from '../hints/hint-memory.ts';

export interface OwnAnswer {
  line: string;
  answer: ChatAnswer;
  askedAt: number;
}

/** Whoever still types has asked nothing yet. */
const PAUSE_MS = 250;
const log = createLogger('summon');

/** Whether a value is asked for, not a file. */
export async function lineAsks(line: string): Promise<boolean> {
  const { asksForValue } = await import('#shared/asks/reader/wanted.ts');
  return asksForValue(line);
}

/** Null while there is none to this very line. `isRead`: all files are known. Until then, a missing answer may still come. */
export function useOwnAnswer(mine: MineHost | undefined, line: string, isRead: boolean): OwnAnswer | null {
  const [held, setHeld] = useState<OwnAnswer | null>(null);
  const isAnswered = held?.line === line;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once all files are read, it is asked again.
  useEffect(() => {
    const chat = mine?.chat;
    if (!chat || !line || isAnswered) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      try {
        if (!(await lineAsks(line)) || !isCurrent) return;
        const askedAt = Date.now();
        const answer = await chat.ask(line);
        if (!isCurrent || answer.kind === 'none') return;
        setHeld({ line, answer, askedAt });
        changeHints((memory) => noteUsed(memory, 'question', askedAt));
      } catch (error) {
        log.warn('[summon] not answered', { err: errCode(error), len: line.length });
      }
    }, PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [mine, line, isRead]);
  return isAnswered ? held : null;
}
