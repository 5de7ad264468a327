// The slides of a deck one below the other, each as large as the view can show it whole.
import { type ReactNode, useRef } from 'react';
import { staggerStyle } from '../../../../core/kit/movement/entrance.ts';
import { type Size, useRoom, useSteadyPlace } from '../use-room.ts';
import type { Deck, DeckMedia, DeckSlide } from './deck.ts';
import { Slide } from './slide.tsx';

export interface SlidesLayoutViewProps {
  deck: Deck;
  media: DeckMedia;
  name: string;
  zoom?: number;
}

const CAPTION_PX = 44;
/** Later slides are out of sight when the deck opens. */
const LANDING_SLIDES = 4;

export function SlidesLayoutView({ deck, media, name, zoom = 1 }: SlidesLayoutViewProps): ReactNode {
  const stage = useRef<HTMLElement>(null);
  const room = useRoom(stage);
  const scale = room ? slideScale(deck, room, zoom) : 0;
  useSteadyPlace(stage, scale);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
    <section ref={stage} className="fv-sheets" aria-label={name} tabIndex={0} dir="ltr">
      {scale > 0 &&
        deck.slides.map((slide, index) => (
          <figure
            key={slide.n}
            className={index < LANDING_SLIDES ? 'fv-lands' : undefined}
            style={staggerStyle(index)}
          >
            <Slide slide={slide} deck={deck} media={media} scale={scale} />
            <Caption slide={slide} width={Math.min(deck.width * scale, room!.width)} />
          </figure>
        ))}
    </section>
  );
}

/** In a very low view only the width counts. */
export function slideScale(deck: Size, room: Size, zoom: number): number {
  if (room.width === 0) return 0;
  const byWidth = room.width / deck.width;
  const byHeight = room.height > 160 ? (room.height - CAPTION_PX) / deck.height : byWidth;
  return Math.min(1.25, Math.max(0.1, Math.min(byWidth, byHeight))) * zoom;
}

export function Caption({ slide, width }: { slide: DeckSlide; width?: number }): ReactNode {
  return (
    <figcaption className="fv-caption" style={{ width }}>
      <span>{slide.n}</span>
      {slide.notes && <p dir="auto">{slide.notes}</p>}
    </figcaption>
  );
}
