// Around the row of a file that comes, or has come just now.
import { type ReactNode, useState } from 'react';
import type { ArrivalProps } from '../../thread/extensions/extension.ts';
import { arrivalInfo, landedHere } from './arrival-index.ts';
import { ThreadArrival } from './thread-arrival.tsx';

export function WowArrival({ file, arriving, children }: Omit<ArrivalProps, 'host'>): ReactNode {
  // A row keeps its place in the page once it was wrapped: what is open in it stays open.
  const [wrapped, setWrapped] = useState(arriving);
  if (arriving && arriving.targetId !== wrapped?.targetId) setWrapped(arriving);
  const { targetId } = arriving ?? wrapped ?? {};
  if (!targetId) return children;
  const info = arrivalInfo(targetId);
  const isTheirs = info !== null && !info.isOwn;
  const full =
    arriving?.isLanding === true && file !== null && !file.answer && landedHere(targetId) && isTheirs;
  return (
    <ThreadArrival targetId={targetId} who={info?.who ?? ''} full={full}>
      {children}
    </ThreadArrival>
  );
}
