// What is understood of the words in the field.
import { type ReactNode, useMemo } from 'react';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { useSettledText } from '../../parser-warm/use-settled-text.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { shapeChip } from './shape-chip.ts';

/** Reading an ask waits until typing pauses: no letter waits for it. */
export function Understood({ env: { t, locale }, text }: { env: ThreadEnv; text: string }): ReactNode {
  const isWarm = useParserWarm();
  const settled = useSettledText(text);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const shape = useMemo(
    () => (isWarm ? shapeChip(settled, t, locale, new Date()) : null),
    [isWarm, settled, locale],
  );
  return shape && text.trim() && <p className="tt-composer-note">{shape}</p>;
}
