// The motion panel's line to the deck: the frame tells how the slide on stage moves, and carries every change out.
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { DeckMotionCommand, DeckMotionReport } from '#shared/motion/deck-motion.ts';
import { toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

export type SendMotion = (command: DeckMotionCommand) => void;

function sendMotion(command: DeckMotionCommand): void {
  toEditorFrame('deck:motion-op', command);
}

/** A slide that the person has pressed; each press is an object of its own. */
export interface ChosenSlide {
  index: number;
  /** Missing while the page's text has no ids yet. */
  id?: string;
}

export type NotedSlide = Pick<DeckMotionReport, 'slideId' | 'slideIndex'>;

/**
 * Null until the frame has answered. What the person has just chosen is shown at once, and sent. `noted` is the slide to which
 * their words belong: the one chosen last, also while the frame is still on its way there.
 */
export function useDeckMotion(
  chosen: ChosenSlide | null = null,
): [state: DeckMotionReport | null, send: SendMotion, noted: NotedSlide | null] {
  const [state, setState] = useState<DeckMotionReport | null>(null);
  const [reached, setReached] = useState(chosen);
  const take = useEffectEvent((report: DeckMotionReport) => {
    const goal = chosen && placeOf(chosen, report)?.slideId;
    // A frame that has gone on from there was there, too.
    if (goal === report.slideId || goal === state?.slideId) setReached(chosen);
    setState(report);
  });
  useEffect(() => {
    const watch = () => sendMotion({ op: 'watch', on: true });
    // A frame that loads anew has forgotten that somebody is looking.
    const ends = [onFrameReport('deck:motion', (report) => take(report)), onFrameReport('frame:ready', watch)];
    watch();
    return () => {
      for (const end of ends) end();
      sendMotion({ op: 'watch', on: false });
    };
  }, []);
  const send = useCallback((command: DeckMotionCommand) => {
    sendMotion(command);
    setState((now) => now && expected(now, command));
  }, []);
  const ahead = state && chosen && chosen !== reached ? placeOf(chosen, state) : null;
  return [state, send, ahead ?? state];
}

/** Null when the deck no longer has it. */
function placeOf({ id, index }: ChosenSlide, { slideIds }: DeckMotionReport): NotedSlide | null {
  const slideIndex = id ? slideIds.indexOf(id) : index;
  const slideId = slideIds[slideIndex];
  return slideId ? { slideId, slideIndex } : null;
}

/** How the frame will answer, as far as a field shows it. */
function expected(state: DeckMotionReport, command: DeckMotionCommand): DeckMotionReport {
  if (command.op === 'transition') return { ...state, transition: command.value };
  if (command.op !== 'set') return state;
  const items = state.items.map((item) => (item.id === command.id ? { ...item, ...command.patch } : item));
  return { ...state, items };
}
