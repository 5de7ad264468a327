// Makes the readers of asks ready while the person looks at the screen, so that the first ask doesn't wait for them.

import { useEffect, useState } from 'react';
import { warmLanguages } from '#shared/asks/warm/steps.ts';
import { isParserWarm, warmParser } from '#shared/asks/warm/warm-parser.ts';
import { createLogger } from '../../core/log/logger.ts';
import { detectLocale } from '../../core/words/translate.ts';

const log = createLogger('parser-warm');

/** Whether reading an ask is quick by now. Until then it works as well, and makes ready what it needs. */
export function useParserWarm(): boolean {
  const [warm, setWarm] = useState(isParserWarm);
  useEffect(() => {
    if (warm) return;
    let isShown = true;
    warmParser().then(
      ({ steps, maxStepMs, workMs }) => {
        if (log.isEnabled('debug')) {
          log.debug('done', { steps, maxStepMs: Math.round(maxStepMs), workMs: Math.round(workMs) });
        }
        if (isShown) setWarm(true);
        warmOwnLanguages();
      },
      (error: unknown) => log.warn('failed; parsing stays lazy', error),
    );
    return () => {
      isShown = false;
    };
  }, [warm]);
  return warm;
}

/** The languages of the app and of the browser. */
export function warmOwnLanguages(): void {
  void warmLanguages({ locales: [detectLocale(), ...(navigator.languages ?? [])] });
}
