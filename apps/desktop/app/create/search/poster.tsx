// Stands in for a design whose page isn't drawn yet: the person's title and a few bars, in the design's own colours.
import type { CSSProperties, ReactNode } from 'react';
import type { KitPalette } from '../previews/palette.ts';

export function Poster(props: { title: string; palette: KitPalette | null; variant: number }): ReactNode {
  const { title, palette, variant } = props;
  const [strong] = palette?.swatches ?? [];
  const look = {
    ...(palette?.bg && { '--reel-ground': palette.bg }),
    ...(palette?.ink && { '--reel-ink': palette.ink }),
    ...(strong && { '--reel-strong': strong }),
  } as CSSProperties;
  return (
    <div className="reel-poster" data-variant={variant % 3} aria-hidden="true" style={look}>
      <span className="reel-mark" />
      <strong dir="auto">{title}</strong>
      <span className="reel-bar" />
      <span className="reel-bar" />
    </div>
  );
}
