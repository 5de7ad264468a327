// While the person is at the drive's "data" destination, the workspace's answers are docked there.
import { type RefObject, useEffect, useRef, useState } from 'react';
import { createStore } from '../../core/store.ts';

/** Where the answers stand while it is on screen; over everything else otherwise. */
export const responsesDock = createStore<HTMLElement | null>(null);

export interface DataPlace {
  atData: boolean;
  workspaceId: string | null | undefined;
  open(): void;
  close(): void;
}

/** `open` is called on arriving and for each other workspace; `close` once on leaving. */
export function useDataPlace(place: DataPlace): { docked: boolean; dockedRef: RefObject<boolean> } {
  const { atData, workspaceId } = place;
  const [docked, setDocked] = useState(false);
  const dockedRef = useRef(false);
  const latest = useRef(place);
  latest.current = place;
  useEffect(() => {
    const wasDocked = dockedRef.current;
    dockedRef.current = atData && Boolean(workspaceId);
    setDocked(dockedRef.current);
    if (dockedRef.current) latest.current.open();
    else if (wasDocked) latest.current.close();
  }, [atData, workspaceId]);
  return { docked, dockedRef };
}
