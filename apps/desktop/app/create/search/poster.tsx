// Stands in for a design whose page isn't drawn yet: the person's title and a few bars, in the design's own colours.
import type { CSSProperties, ReactNode } from 'react';
import type { KitPalette } from '../previews/palette.ts';

export function Poster(props: { title: string; palette: KitPalette | null; variant: number }): ReactNode {
  const { title, palette, variant } = props;
  const [strong] = palette?.swatches ?? [];
  const look = {
    ...(palette?.bg && { '--dr-ground': palette.bg }),
    ...(palette?.ink && { '--dr-ink': palette.ink }),
    ...(strong && { '--dr-strong': strong }),
  } as CSSProperties;
  return (
    <div className="dr-poster" data-variant={variant % 3} aria-hidden="true" style={look}>
      <span className="dr-mark" />
      <strong dir="auto">{title}</strong>
      <span className="dr-bar" />
      <span className="dr-bar" />
    </div>
  );
}
