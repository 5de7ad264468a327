/*
 * Draws a page at a fixed window size and scales it to the width that the card has. An observer on
 * the surrounding box sets the scale, and PageFrame gets it along with the fixed size. The button
 * only begins a message that names the page; the person writes the rest.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { PageCard } from '#shared/service/growth/corvane.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { PageFrame } from '../page-frame.tsx';
import type { CorvaneHandlers } from '../session.ts';
import { Card } from './card.tsx';

export interface PageCardViewProps {
  card: PageCard;
  index: number;
  handlers: CorvaneHandlers;
}

/**
 * Also the divisor of the scale: a box 600 wide gives 0.5.
 */
const WIDTH = 1200;
const HEIGHT = 780;

/** The page as it looks in a window, as large as there is room. */
export function PageCardView({ card, index, handlers }: PageCardViewProps): ReactNode {
  const { title, html } = card;
  const room = useRef<HTMLDivElement>(null);
  // Holds until the observer first reports, which it does once after observe even if nothing
  // changes size.
  const [scale, setScale] = useState(0.4);
  useLayoutEffect(() => {
    const box = room.current!;
    const size = new ResizeObserver(() => setScale(box.clientWidth / WIDTH));
    size.observe(box);
    return () => size.disconnect();
  }, []);
  return (
    <Card title={title} index={index}>
      <div ref={room}>
        <PageFrame html={html} width={WIDTH} height={HEIGHT} scale={scale} />
      </div>
      <footer>
        <Button look="outline" onClick={() => handlers.onBegin(`Change the page “${title}”: `)}>
          Ask for a change
        </Button>
      </footer>
    </Card>
  );
}
