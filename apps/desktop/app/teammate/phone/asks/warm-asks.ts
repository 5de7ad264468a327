// Makes the reading of asks for photos ready in idle time, after that of asks at large: the first ask would wait for it.
import { readAsk } from '#shared/asks/reader/read-ask.ts';
import { runSliced } from '#shared/asks/warm/run-sliced.ts';
import { warmParser } from '#shared/asks/warm/warm-parser.ts';
import { LOCALES } from '#shared/asks/words/lexicons.ts';
import type { WarmStep } from '#shared/asks/words/warm-steps.ts';
import { wordsOf } from './ask-languages.ts';
import { readPhoneAskWith } from './occasions.ts';
import { phrases } from './phone-content.ts';

/** Between them they need what most asks need. */
const SAMPLES = ['photos from last summer', 'the 3 newest videos of my dog', 'christmas screenshots 2024'];

let run: Promise<unknown> | null = null;

export function warmPhoneAsks(appLang: string): Promise<unknown> {
  run ??= warmParser().then(() =>
    runSliced(
      () => steps(appLang),
      {},
      () => {},
    ),
  );
  return run;
}

function* steps(appLang: string): Generator<WarmStep> {
  for (const locale of LOCALES) yield { run: () => wordsOf(locale), label: `photo-words:${locale}` };
  yield { run: phrases, label: 'photo-phrases' };
  const now = Date.now();
  for (const ask of SAMPLES) {
    // Its parts are kept: the whole is quicker afterwards.
    yield { run: () => readAsk(ask, now), label: `photo-ask:${ask}`, alone: true };
    yield {
      run: () => readPhoneAskWith(ask, (text) => readAsk(text, now), now, { appLang }),
      label: `photo-reading:${ask}`,
      alone: true,
    };
  }
}
