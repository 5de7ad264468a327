// Another program, or somebody else, writes over a picture that is looked at: whoever comes back to the window sees the new one.
import { useEffect, useState } from 'react';
import { credentialHeaders } from '../../../../core/service/api-client.ts';
import { notePictureWritten, pictureAddress } from './picture-revisions.ts';

/** Draws the component again when the picture's address is another one. */
export function useFollowedFile(key: string): void {
  const [, draw] = useState({});
  useEffect(() => {
    let shown: string | null = null;
    const look = async (): Promise<void> => {
      const now = await stateOf(key);
      if (stop.signal.aborted || !now) return;
      if (shown && shown !== now) {
        notePictureWritten(key);
        draw({});
      }
      shown = now;
    };
    const stop = new AbortController();
    window.addEventListener('focus', () => void look(), { signal: stop.signal });
    void look();
    return () => stop.abort();
  }, [key]);
}

/** Another text after each change of the file; null where that can't be asked. */
async function stateOf(key: string): Promise<string | null> {
  const request = { method: 'HEAD', headers: credentialHeaders(), credentials: 'include' } as const;
  const answer = await fetch(pictureAddress(key), request).catch(() => null);
  return answer?.ok ? answer.headers.get('ETag') : null;
}
