// The designs of the picker, each as a page that wears it.
import { Plus } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import type { DesignKit, ThemeChoice } from '#shared/service/designs.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { KitCrossfade } from '../kits/crossfade.tsx';
import { shapeOf } from '../kits/kit-preview.tsx';
import { CheckMark, MiniSlide } from '../kits/mini-slide.tsx';
import { LookMark } from './look-mark.tsx';
import './picker.css';
import type { ThemeChoices } from './theme-choices.ts';

/**
 * `layoutWidth` answers one of these three or undefined. The number reaches both the preview and,
 * through `shapeOf`, the proportions of the sheet around it, so changing one alters both.
 */
export const DOC_LAYOUT_W = 440;
export const PHONE_LAYOUT_W = 430;
export const PAGE_LAYOUT_W = 1024;

/** So many are on the first screen. */
const FIRST_SEEN = 6;

/** Undefined for decks, which are drawn as wide as their slides are. */
export function layoutWidth(visualFormat = ''): number | undefined {
  // Only the beginning is compared, and case counts: "phone-story" gives 430 and "webpage" 1024,
  // while "Form", an unknown format or an empty one falls through to 440.
  if (/^presentation/.test(visualFormat)) return undefined;
  if (/^(?:phone|app)/.test(visualFormat)) return PHONE_LAYOUT_W;
  return /^(?:webpage|form|fluid)/.test(visualFormat) ? PAGE_LAYOUT_W : DOC_LAYOUT_W;
}

export interface KitTileProps {
  kit: DesignKit;
  /**
   * Counted from 0 over all tiles of the picker. It is written out as `data-rank`, and below
   * `FIRST_SEEN` the preview is loaded eagerly.
   */
  position: number;
  selected: boolean;
  label: string;
  /** What the previews are called. */
  title: string;
  themes: ThemeChoices;
  layoutW: number | undefined;
  /** Its place among the designs that are proposed first. */
  pin?: number;
  /**
   * Makes the preview eager at whatever position, and is handed on to the crossfade.
   */
  settled?: boolean;
  onSelect(): void;
}

/**
 * Holds no state: selection and theme come from outside. The colours beneath and the look mark
 * follow a new choice at once, while the preview's address changes only after the choice has
 * rested for `SETTLE_MS`.
 */
export function KitTile(props: KitTileProps): ReactNode {
  const { kit, position, selected, label, title, themes, layoutW, pin, settled, onSelect } = props;
  const { t } = useTranslation();
  return (
    <div className={`tk-tile ${pin === undefined ? '' : 'tb-pin'}`.trim()} data-ds-item="">
      <button
        type="button"
        aria-pressed={selected}
        aria-label={label}
        data-testid="template-kit-card"
        data-slug={kit.slug}
        data-selected={selected ? '1' : '0'}
        data-rank={position}
        data-check={kit.theme ? 'corner' : undefined}
        onClick={onSelect}
      >
        <span className="tk-sheet" style={{ '--tk-shape': 1 / shapeOf(layoutW) } as CSSProperties}>
          <Colours kit={kit} choice={themes.choices[kit.slug]} />
          <KitCrossfade
            url={themes.previewOf(kit)}
            name={label}
            title={title}
            layoutW={layoutW}
            eager={pin !== undefined || settled || position < FIRST_SEEN}
            settled={settled}
          />
          {selected && <CheckMark />}
        </span>
        <span className="tk-name">
          <span>{label}</span>
          {pin === 0 && <small>{t('templatePicker.lead')}</small>}
          {kit.theme && <LookMark options={kit.theme} choice={themes.choices[kit.slug]} memo={kit.slug} />}
        </span>
      </button>
    </div>
  );
}

/** Until its page is drawn, and when it can't be, the design shows its colours. */
function Colours({ kit, choice }: { kit: DesignKit; choice: ThemeChoice | undefined }): ReactNode {
  const { colours = [] } = kit.theme ?? {};
  // With no choice yet, or one whose id this kit lacks, the first colour stands in.
  const option = colours.find(({ id }) => id === choice?.colour) ?? colours[0];
  // Swatches are read by place, so their order matters: surface, ink, primary, accent. A fifth is
  // ignored; with three, `accent` is undefined and nothing is drawn. A kit without a theme ends
  // the same way.
  const [surface, ink, primary, accent] = option?.swatches ?? [];
  if (!surface || !ink || !primary || !accent) return null;
  return <MiniSlide swatches={{ surface, ink, primary, accent }} />;
}

/**
 * Stands for no kit, so it carries neither slug nor rank. It marks `data-selected` inside a
 * `tk-tile` just as KitTile does, so a selector for the selected tile finds it too.
 */
export function BlankTile(props: {
  label: string;
  hint: string;
  selected: boolean;
  onSelect(): void;
}): ReactNode {
  const { label, hint, selected, onSelect } = props;
  return (
    <div className="tk-tile" data-ds-item="">
      <button
        type="button"
        aria-pressed={selected}
        data-testid="template-kit-blank"
        data-selected={selected ? '1' : '0'}
        onClick={onSelect}
      >
        <span className="tk-sheet tk-blank">
          <Plus size={28} strokeWidth={1.5} aria-hidden="true" />
          {selected && <CheckMark />}
        </span>
        <span className="tk-name">
          <span>{label}</span>
          <small>{hint}</small>
        </span>
      </button>
    </div>
  );
}

/**
 * Takes its proportions by the same formula as KitTile, so that the grid keeps its shape when
 * designs replace the waiting tiles. Both need the same `layoutW` for that.
 */
export function WaitingTiles({ count, layoutW }: { count: number; layoutW: number | undefined }): ReactNode {
  const shape = { '--tk-shape': 1 / shapeOf(layoutW) } as CSSProperties;
  // The index will do as key, since these tiles are all alike and hold no state. A count of 0
  // draws nothing.
  return Array.from({ length: count }, (_, at) => (
    <div key={at} className="tk-tile" aria-hidden="true">
      <span className="tk-sheet tk-waiting" style={shape} />
    </div>
  ));
}
