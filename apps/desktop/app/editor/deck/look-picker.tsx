// The looks that slides of this deck have, offered for one of them.
import { Check } from 'lucide-react';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { ParsedDeck, SlideLook } from './parsed-deck.ts';
import { lookOf } from './parsed-deck.ts';
import { Thumb } from './slide-thumb.tsx';

export interface LookPickerProps {
  title: string;
  labelOf(number: number): string;
  deck: ParsedDeck;
  looks: readonly SlideLook[];
  /** The slide that gets the look. */
  index: number;
  styles: string;
  baseUrl: string;
  style?: CSSProperties;
  onPick(klass: string): void;
  ref?: Ref<HTMLDivElement>;
}

const SAMPLE_WIDTH = 111;
const LAST_OWN_ENTRANCE = 8;

export function LookPicker(props: LookPickerProps): ReactNode {
  const { title, labelOf, deck, looks, index, styles, baseUrl, style, onPick, ref } = props;
  const current = lookOf(deck.slides[index]);
  return (
    <div
      ref={ref}
      className="dk-pop dk-looks"
      role="dialog"
      aria-label={title}
      data-testid="look-picker"
      style={style}
      onMouseDown={(event) => event.stopPropagation()}
    >
      <h3>{title}</h3>
      <div className="dk-look-grid">
        {looks.map(({ klass, sample }, place) => (
          <button
            key={klass}
            type="button"
            data-look={klass}
            aria-label={labelOf(place + 1)}
            aria-current={klass === current || undefined}
            style={{ animationDelay: `${Math.min(place, LAST_OWN_ENTRANCE) * 30}ms` }}
            onClick={() => onPick(klass)}
          >
            <Thumb deck={deck} index={sample} width={SAMPLE_WIDTH} styles={styles} baseUrl={baseUrl} />
            {klass === current && <Check className="dk-look-check" size={14} aria-hidden="true" />}
          </button>
        ))}
      </div>
    </div>
  );
}
