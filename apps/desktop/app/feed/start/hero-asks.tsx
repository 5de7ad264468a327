// Above the field: what people ask for, one request for each kind, typed and taken back. It makes room for the visitor's
// own words as soon as there are some.
import { type ReactNode, useEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import { KIND_TONE, kindLabelKey } from '../../core/kinds/kinds.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { kindExamples } from '../../create/doors/kind-examples.ts';
import { useHeroKinds } from '../../marketing/motion/hero-kinds.ts';
import { type Loop, takeTurns } from '../../marketing/motion/loop-clock.ts';
import type { KindChip } from './kind-chips.ts';

/** The field's own examples begin with the first ones. */
const WHICH = 2;

export interface HeroAsksProps {
  chips: readonly KindChip[];
  /** What types itself into the field: only one of the two moves at a time. */
  placeholder: Loop<{ resting: boolean }>;
  isWriting: boolean;
}

export function HeroAsks({ chips, placeholder, isWriting }: HeroAsksProps): ReactNode {
  const { t } = useTranslation();
  const line = useRef<HTMLParagraphElement>(null);
  const asks = useMemo(() => chips.map(({ type }) => kindExamples(type, t)[WHICH] ?? ''), [chips, t]);
  const loop = useHeroKinds(asks, [line]);
  const { text, index } = useSyncExternalStore(loop.subscribe, loop.snapshot);
  useEffect(() => takeTurns(loop, placeholder), [loop, placeholder]);
  useEffect(() => loop.hold('use', isWriting), [loop, isWriting]);
  const kind = chips[index]?.type ?? 'document';
  const { tile, mark } = KIND_TONE[kind];
  return (
    <p ref={line} className="fp-asks" aria-hidden="true" data-quiet={isWriting || undefined}>
      <small style={{ background: tile, color: mark }}>{t(kindLabelKey(kind))}</small>
      <span>
        {text}
        <i />
      </span>
    </p>
  );
}
