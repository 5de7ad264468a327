// What the phone learns of the photos that a person opens: while it does, it orders what is found.
import { useEffect, useRef, useState } from 'react';
import type { PhoneHit } from '../native/photo-records.ts';

export interface LearnLane {
  order(query: string, hits: readonly PhoneHit[], alive: () => boolean): Promise<PhoneHit[]>;
  tapped(id: string): void;
  viewerClosed(id: string, result: unknown): void;
  access(access: string): void;
  /** "cleared": the person has emptied the field. */
  end(reason: 'cleared' | 'closed'): void;
}

export interface LearnBridge {
  offered(): boolean;
  open(platform: string): Promise<LearnLane | null>;
}

/** Null while nothing is learned here. */
export function usePhoneLearn(
  bridge: LearnBridge | null,
  platform: string,
  wanted: boolean,
  query: string,
  access: string | null,
): LearnLane | null {
  const [lane, setLane] = useState<LearnLane | null>(null);
  const hasTyped = useRef(false);
  const isWanted = wanted && (bridge?.offered() ?? false);

  useEffect(() => {
    if (!isWanted) return;
    let isLeft = false;
    let own: LearnLane | null = null;
    bridge!.open(platform).then(
      (opened) => {
        if (isLeft) return opened?.end('closed');
        own = opened;
        setLane(opened);
      },
      () => {},
    );
    return () => {
      isLeft = true;
      own?.end('closed');
      setLane(null);
    };
  }, [isWanted, bridge, platform]);

  useEffect(() => {
    if (!lane) return;
    if (query.trim()) {
      hasTyped.current = true;
    } else if (hasTyped.current) {
      hasTyped.current = false;
      lane.end('cleared');
    }
  }, [lane, query]);
  useEffect(() => {
    if (lane && access !== null) lane.access(access);
  }, [lane, access]);
  return lane;
}
