// A question in the search line is answered out of one's own files: "what is my passport number".
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';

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
  const { parseFieldAsk } = await import('#shared/asks/fields/parse-field-ask.ts');
  return parseFieldAsk(line).length > 0;
}

/** Null while there is none to this very line. */
export function useOwnAnswer(mine: MineHost | undefined, line: string): OwnAnswer | null {
  const [held, setHeld] = useState<OwnAnswer | null>(null);
  useEffect(() => {
    const chat = mine?.chat;
    if (!chat || !line) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      try {
        if (!(await lineAsks(line)) || !isCurrent) return;
        const askedAt = Date.now();
        const answer = await chat.ask(line);
        if (isCurrent) setHeld({ line, answer, askedAt });
      } catch (error) {
        log.warn('[summon] not answered', { err: errCode(error), len: line.length });
      }
    }, PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [mine, line]);
  return held?.line === line ? held : null;
}
