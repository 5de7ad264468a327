// The motion panel's line to the deck: the frame tells how the slide on stage moves, and carries every change out.
import { useCallback, useEffect, useState } from 'react';
import type { DeckMotionCommand, DeckMotionReport } from '#shared/motion/deck-motion.ts';
import { toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

export type SendMotion = (command: DeckMotionCommand) => void;

function sendMotion(command: DeckMotionCommand): void {
  toEditorFrame('deck:motion-op', command);
}

/** Null until the frame has answered. What the person has just chosen is shown at once, and sent. */
export function useDeckMotion(): [state: DeckMotionReport | null, send: SendMotion] {
  const [state, setState] = useState<DeckMotionReport | null>(null);
  useEffect(() => {
    const watch = () => sendMotion({ op: 'watch', on: true });
    // A frame that loads anew has forgotten that somebody is looking.
    const ends = [onFrameReport('deck:motion', setState), onFrameReport('frame:ready', watch)];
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
  return [state, send];
}

/** How the frame will answer, as far as a field shows it. */
function expected(state: DeckMotionReport, command: DeckMotionCommand): DeckMotionReport {
  if (command.op === 'transition') return { ...state, transition: command.value };
  if (command.op !== 'set') return state;
  const items = state.items.map((item) => (item.id === command.id ? { ...item, ...command.patch } : item));
  return { ...state, items };
}
