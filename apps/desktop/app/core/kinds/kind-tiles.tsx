// The tiles by which a kind is known again wherever it appears. They are pictures: the words beside them say the same.
import {
  AudioLines,
  ChartColumn,
  Clapperboard,
  ClipboardList,
  FileText,
  Globe,
  Image,
  type LucideIcon,
  Presentation,
  Sheet,
} from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { type CreateKindKey, KIND_TONE, type KindTone, typeWord } from './kinds.ts';

/**
 * The record type asks for an icon for each key of `KIND_NAMES`, so a kind that is added there
 * doesn't compile until it has one here.
 */
export const KIND_ICON: Readonly<Record<CreateKindKey, LucideIcon>> = {
  document: FileText,
  presentation: Presentation,
  webpage: Globe,
  form: ClipboardList,
  sheet: Sheet,
  image: Image,
  explainer: Clapperboard,
  audio: AudioLines,
  infographic: ChartColumn,
};

/**
 * Draws the icon alone, or leaves the tile to `NamedTile` with a smaller icon, so that the word
 * fits below. At the default size of 28 the icon is 16 px alone (28 × 0.58 = 16.24) and 11 px
 * above a word (28 × 0.4 = 11.2).
 */
export function KindTile({
  kind,
  size = 28,
  named = false,
}: {
  kind: CreateKindKey;
  size?: number;
  named?: boolean;
}): ReactNode {
  const Icon = KIND_ICON[kind];
  const tone = KIND_TONE[kind];
  if (named) {
    return (
      <NamedTile word={typeWord(kind)} tone={tone} size={size} kind={kind}>
        <Icon size={Math.round(size * 0.4)} strokeWidth={1.9} />
      </NamedTile>
    );
  }
  const look = { ...square(size, Math.round(size * 0.32)), ...coloured(tone) };
  return (
    <span data-tile="" data-kind={kind} style={look} aria-hidden="true">
      <Icon size={Math.round(size * 0.58)} strokeWidth={1.8} />
    </span>
  );
}

/**
 * Takes its word and tone from outside, so it can also show what is no kind; `kind` only marks the
 * element. The word stays English in each language of the app, hence its own `lang` and `dir`.
 */
export function NamedTile(props: {
  word: string;
  tone: KindTone;
  size: number;
  kind?: string;
  /** The icon. */
  children: ReactNode;
}): ReactNode {
  const { word, tone, size, kind, children } = props;
  const look: CSSProperties = {
    ...square(size, Math.round(size * 0.3)),
    flexDirection: 'column',
    gap: Math.max(1, Math.round(size * 0.03)),
    ...coloured(tone),
  };
  // The word never gets smaller than 9 px: a tile of 28 would give 6, one of 44 gives 10.
  const text: CSSProperties = {
    fontFamily: 'var(--ds-font)',
    fontSize: Math.max(9, Math.round(size * 0.22)),
    fontWeight: 700,
    lineHeight: 1,
    letterSpacing: '0.005em',
  };
  return (
    <span data-tile="" data-named="" data-kind={kind} style={look} aria-hidden="true">
      {children}
      <span lang="en" dir="ltr" style={text}>
        {word}
      </span>
    </span>
  );
}

/** In the dark, a tile glows less than the words beside it. */
function coloured({ tile, mark }: KindTone): CSSProperties {
  // The browser picks the side by the colour scheme in force, so a change of scheme needs no new
  // render.
  return {
    background: `light-dark(${tile}, color-mix(in srgb, ${mark} 34%, #1e2221))`,
    color: `light-dark(${mark}, color-mix(in srgb, ${mark} 38%, white))`,
  };
}

function square(size: number, borderRadius: number): CSSProperties {
  // `flex: 'none'` keeps the tile square where a crowded row would squeeze it.
  const middle = { display: 'inline-flex', alignItems: 'center', justifyContent: 'center', flex: 'none' };
  return { ...middle, width: size, height: size, borderRadius };
}
