// What is selected on the slide gets its first effect here, or one more.
import { ChartColumn, Image, type LucideIcon, MoveUpRight, Shapes, Square, Type } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import type { BoxKind, SelectedBox } from '#shared/motion/deck-motion.ts';
import type { Translate } from '../../core/words/translate.ts';
import { EffectPicker } from './effect-picker.tsx';
import type { SendMotion } from './motion-channel.ts';

/**
 * Typed as a full Record, so a new BoxKind doesn't compile until it has a glyph here.
 */
const GLYPHS: Record<BoxKind, LucideIcon> = {
  text: Type,
  picture: Image,
  shape: Shapes,
  line: MoveUpRight,
  chart: ChartColumn,
  box: Square,
};

export interface TargetCardProps {
  api: { send: SendMotion };
  t: Translate;
  target: Pick<SelectedBox, 'elementId' | 'label' | 'kind'>;
  /** The ids of what else is selected, and moves together with it. */
  others?: readonly string[];
}

/**
 * One pick sends a single add for the target and the others together, with the target's id first.
 * The picker gets no current value, because a pick here adds an effect and changes none that
 * exists.
 */
export function TargetCard({ api, t, target, others = [] }: TargetCardProps): ReactNode {
  const { elementId, label, kind } = target;
  const titleId = useId();
  // Shown only when the target is alone. With others, the heading gives a count that includes the
  // target: two others make 3.
  const name = label || t(`deckMotion.item.${kind}`);
  return (
    <section key={elementId} className="mo-target" aria-labelledby={titleId}>
      <h4 id={titleId}>
        <KindGlyph kind={kind} />
        <span>
          {others.length > 0
            ? t('deckMotion.animateBoxes', { count: others.length + 1 })
            : t('deckMotion.animateTarget', { name })}
        </span>
      </h4>
      <p>{t('deckMotion.animateTargetLede')}</p>
      <EffectPicker
        value=""
        t={t}
        onPick={(effect) => api.send({ op: 'add', elementIds: [elementId, ...others], effect })}
      />
    </section>
  );
}

export function KindGlyph({ kind }: { kind: BoxKind }): ReactNode {
  // The fallback covers a kind that arrives at run time without being in the table, which the
  // types can't rule out.
  const Glyph = GLYPHS[kind] ?? Type;
  return <Glyph size={16} aria-hidden="true" />;
}
