// What can be seen of files before they are here: a picture from above downwards, the first lines of a text, several as a fan.
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import './arrivals.css';
import { useDecodedPicture } from './decoded-picture.ts';
import { type FanCard, fanLayout } from './fan-layout.ts';
import { HalfwayMark } from './landing-mark.tsx';
import { PageGlyph } from './page-glyph.tsx';
import type { ArrivalPreview, ArrivalState } from './reduce-arrival.ts';

/**
 * A set is drawn with a card for each file it is known to have, even before those have a preview;
 * anything else shows only the preview at place 0. The progress goes to the stylesheet as a custom
 * property.
 */
export function ArrivingFiles({ state }: { state: ArrivalState }): ReactNode {
  const { kind, entries, previews, progress, phase } = state;
  return (
    <div className="tw-files" data-kind={kind} aria-hidden="true">
      {kind === 'set' ? <Fan count={entries} previews={previews} /> : <Sheet preview={previews[0]} />}
      <HalfwayMark phase={phase} />
      <span className="tw-way-done" style={{ '--tw-done': progress } as CSSProperties} />
    </div>
  );
}

/**
 * A card's place in the fan is also the file's key in previews, so the two must keep the same
 * order. Hidden cards aren't mounted, which leaves at most five sheets decoding pictures.
 */
function Fan({ count, previews }: { count: number; previews: ArrivalState['previews'] }): ReactNode {
  const cards = fanLayout(count, useWidth());
  return (
    <div className="tw-fan">
      {cards.map((card, at) => !card.hidden && <Sheet key={at} preview={previews[at]} card={card} at={at} />)}
    </div>
  );
}

function Sheet({
  preview,
  card,
  at = 0,
}: {
  preview?: ArrivalPreview;
  card?: FanCard;
  at?: number;
}): ReactNode {
  // Called for texts and missing previews too, with null, because a hook may not depend on a
  // condition.
  const { shown } = useDecodedPicture(preview?.kind === 'image' ? preview.dataUrl : null);
  // Only cards of a fan are placed; a lone sheet gets no style of its own. The negative zIndex
  // keeps the first card on top: place 2 gets -2.
  const place = card && {
    '--tw-x': `${card.x}px`,
    '--tw-y': `${card.y}px`,
    '--tw-turn': `${card.rotation}deg`,
    animationDelay: `${card.delay}ms`,
    zIndex: -at,
  };
  // React would write false out as "false" on a data attribute, so undefined is used to leave it
  // off.
  return (
    <div className="tw-sheet" data-picture={shown !== null || undefined} style={place as CSSProperties}>
      {shown !== null ? (
        <img src={shown} alt="" draggable={false} />
      ) : preview?.kind === 'text' ? (
        <p dir="auto">{preview.text}</p>
      ) : (
        <PageGlyph />
      )}
    </div>
  );
}

function useWidth(): number {
  const [width, setWidth] = useState(() => window.innerWidth);
  // Resizing renders the fan again, so it changes its spread when the window crosses the narrow
  // limit.
  useEffect(() => {
    const measure = (): void => setWidth(window.innerWidth);
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, []);
  return width;
}
