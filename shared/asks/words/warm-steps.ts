// Steps that compile and try out the patterns of lexicons, for the idle time before the first ask.

import { foldText } from '#shared/text/fold.ts';
import { lexRun } from './compile.ts';
import { gateOf } from './gates.ts';
import { lexFields } from './lex-readers.ts';
import type { Lexicon } from './lexicon.ts';

/** A piece of work for idle time; what `run` answers is ignored. */
export interface WarmStep {
  run: () => unknown;
  label: string;
  /** Must have a slice of time to itself. */
  alone?: boolean;
}

const WARM_ONE_BYTE = 'please send me the 3 newest photos and the signed lease from march 2024, thanks';
const WARM_TWO_BYTE = 'gửi cho tôi 3 ảnh mới nhất và hợp đồng tháng 3 năm 2024 先月の請求書 мои фото за март';

export function* lexWarmSteps(lexicons: readonly Lexicon[]): Generator<WarmStep> {
  for (const lexicon of lexicons) {
    const fields = lexFields(lexicon).filter(([, phrases]) => phrases.length > 0);
    const isWide = fields.some(([, phrases]) => phrases.some((phrase) => /[^\0-\xff]/.test(foldText(phrase))));
    const subject = foldText(isWide ? WARM_TWO_BYTE : WARM_ONE_BYTE);
    for (const [field, phrases] of fields) {
      const step: WarmStep = {
        run: () => lexRun(lexicon, field, phrases, subject),
        label: `lex:${lexicon.id}:${field}`,
      };
      yield step;
      yield step;
    }
  }
}

export function* lexGateSteps(lexicons: readonly Lexicon[]): Generator<WarmStep> {
  for (const lexicon of lexicons) {
    yield {
      run: () => {
        for (const [field, phrases] of lexFields(lexicon)) gateOf(lexicon, field, phrases);
      },
      label: `gate:${lexicon.id}`,
    };
  }
}
