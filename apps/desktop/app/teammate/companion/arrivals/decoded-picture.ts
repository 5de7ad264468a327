// Of a picture that comes in pieces, only what the browser has drawn whole is shown: it never flickers.
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';

export interface DecodedPicture {
  /**
   * The last address that decoded. It stays when a newer piece fails, and is null until a first
   * one succeeds.
   */
  shown: string | null;
  /** The newest piece was tried. */
  settled: boolean;
}

const log = createLogger('wow-arrival');

/**
 * One loop decodes at a time. Addresses that come meanwhile only replace the newest one: if b and
 * c arrive while a is decoding, c is tried next and b is skipped.
 */
export function useDecodedPicture(address: string | null): DecodedPicture {
  const [state, setState] = useState<{ shown: string | null; tried: string | null }>({
    shown: null,
    tried: null,
  });
  const newest = useRef(address);
  // Written on each render, so a loop started by an earlier render still sees the address of the
  // latest one.
  newest.current = address;
  const isDecoding = useRef(false);

  useEffect(() => {
    if (!address || isDecoding.current) return;
    isDecoding.current = true;
    void decodeNewest().finally(() => {
      isDecoding.current = false;
    });

    async function decodeNewest(): Promise<void> {
      for (let next = newest.current; next; ) {
        const tried = next;
        const isWhole = await isDecoded(tried);
        if (!isWhole && log.isEnabled('debug')) {
          log.debug('[wow-arrival] a partial paint did not decode; the last one stays');
        }
        // The tried address is noted after a failure too; otherwise settled would stay false for a
        // piece that can't be decoded.
        setState(({ shown }) => ({ shown: isWhole ? tried : shown, tried }));
        next = newest.current === tried ? null : newest.current;
      }
    }
  }, [address]);
  return { shown: state.shown, settled: state.tried === address };
}

async function isDecoded(address: string): Promise<boolean> {
  const picture = new Image();
  // Where the browser has no decode(), the picture counts as whole and is shown as it comes.
  if (!picture.decode) return true;
  picture.src = address;
  try {
    await picture.decode();
    return true;
  } catch {
    return false;
  }
}
