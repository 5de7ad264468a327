// What the phone says of its photo library, and asking the person for it.
import { useCallback, useEffect, useState } from 'react';
import { callCode, log } from '../native/phone-log.ts';
import type { PhoneMediaStatus } from '../native/photo-records.ts';
import type { PhonePhotos } from '../search/photos-access.ts';

export const READING_POLL_MS = 3000;

export function usePhotoStatus(photos: PhonePhotos): {
  status: PhoneMediaStatus | null;
  /** The phone is still getting to know its photos: a search finds more later. */
  isChanging: boolean;
  authorize(): Promise<void>;
  /** Something has changed that the phone tells only when it is asked. */
  lookAgain(): void;
} {
  const [status, setStatus] = useState<PhoneMediaStatus | null>(null);
  const [isLeft] = useState({ now: false });
  const read = useCallback(
    async (ask: () => Promise<PhoneMediaStatus>): Promise<void> => {
      try {
        const told = await ask();
        if (!isLeft.now) setStatus(told);
      } catch (error) {
        log.warn('[phone-media] status not read', { code: callCode(error) });
      }
    },
    [isLeft],
  );
  useEffect(() => {
    isLeft.now = false;
    // Access is changed in the phone's own settings.
    const look = (): void => {
      if (!document.hidden) void read(photos.status);
    };
    look();
    document.addEventListener('visibilitychange', look);
    return () => {
      isLeft.now = true;
      document.removeEventListener('visibilitychange', look);
    };
  }, [photos, read, isLeft]);

  const isChanging = status !== null && isBeingRead(status);
  useEffect(() => {
    if (!isChanging) return;
    const timer = setInterval(() => void read(photos.status), READING_POLL_MS);
    return () => clearInterval(timer);
  }, [isChanging, photos, read]);
  const lookAgain = useCallback(() => void read(photos.status), [read, photos]);
  return { status, isChanging, authorize: () => read(photos.authorize), lookAgain };
}

function isBeingRead(status: PhoneMediaStatus): boolean {
  const { total, indexed, reading, meaning, ready, picturesLeft = 0 } = status;
  const isComing = meaning === 'downloading' || meaning === 'loading';
  const isLeft = indexed < total || (meaning === 'ready' && picturesLeft > 0);
  return ready === false || isComing || (reading !== false && isLeft);
}
