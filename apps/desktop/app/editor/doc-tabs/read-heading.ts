// The heading that is being read, as the page's frame tells it. A heading that was just chosen stays the one while the
// page scrolls to it.
import { useEffect, useRef, useState } from 'react';
import { onFrameReport } from '../reports/frame-reports.ts';

const HELD_MS = 700;

export function useReadHeading(): { reading: string; hold(id: string): void } {
  const [reading, setReading] = useState('');
  const held = useRef({ id: '', until: 0 });
  useEffect(
    () =>
      onFrameReport('doc:reading', ({ id }) => {
        if (Date.now() >= held.current.until) setReading(id);
      }),
    [],
  );
  return {
    reading,
    hold(id) {
      held.current = { id, until: Date.now() + HELD_MS };
      setReading(id);
    },
  };
}
