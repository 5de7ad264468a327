// Follows a deck while it is previewed, and gives its place back when the person returns to editing.
import { useEffect, useRef } from 'react';
import { onFrameReport } from '../reports/frame-reports.ts';
import {
  type DeckPosition,
  findPreviewFrame,
  positionIn,
  reachableCounter,
  readDeckPosition,
} from './preview-deck.ts';

export interface PreviewPlaceOptions {
  previewing: boolean;
  isDeck: boolean;
  /** Gets the slide's number, counted from 1 among those that a reader sees. */
  writeSlide(slide: number): void;
  /** Gets its index, counted from 0; null when the place was never known. */
  onReturnToEditing(index: number | null): void;
}

const EVERY_MS = 700;

export function useDeckPreviewPlace(options: PreviewPlaceOptions): void {
  const { previewing, isDeck } = options;
  const latest = useRef(options);
  latest.current = options;
  const noted = useRef<number | null>(null);
  const before = useRef(previewing);

  useEffect(() => {
    if (!previewing || !isDeck) return;
    noted.current = null;
    return followDeck(({ index }) => {
      if (index === noted.current) return;
      noted.current = index;
      latest.current.writeSlide(index + 1);
    });
  }, [previewing, isDeck]);

  useEffect(() => {
    const returns = before.current && !previewing && isDeck;
    before.current = previewing;
    if (!returns) return;
    void readDeckPosition(findPreviewFrame()).then((position) => {
      if (position) latest.current.writeSlide(position.index + 1);
      latest.current.onReturnToEditing(position?.index ?? noted.current);
    });
  }, [previewing, isDeck]);
}

/** Tells every position that it learns of, until the function that it answers is called. */
function followDeck(note: (position: DeckPosition) => void): () => void {
  let isOver = false;
  let watched: Element | null = null;
  const hear = (position: DeckPosition | null) => {
    if (!isOver && position) note(position);
  };
  const observer = new MutationObserver(() => hear(positionIn(watched?.textContent)));
  const tick = () => {
    const frame = findPreviewFrame();
    const counter = reachableCounter(frame);
    if (counter && counter !== watched) {
      observer.disconnect();
      watched = counter;
      observer.observe(counter, { childList: true, characterData: true, subtree: true });
    }
    void readDeckPosition(frame).then(hear);
  };
  // A deck that the shell can't look into tells of each turn by itself.
  const endReports = onFrameReport('deck:counter', ({ text }) => hear(positionIn(text)));
  tick();
  const timer = setInterval(tick, EVERY_MS);
  return () => {
    isOver = true;
    clearInterval(timer);
    observer.disconnect();
    endReports();
  };
}
