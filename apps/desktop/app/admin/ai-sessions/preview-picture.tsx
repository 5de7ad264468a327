// A picture that a session has found. Those of people's own files are asked for as staff ask.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { adminFetch } from '../requests/admin-fetch.ts';
import './ai-sessions.css';

const OF_WORKSPACES = '/api/v1/media/raw/';

/**
 * The key on `FetchedPicture` makes it begin anew for another `src`, so that the former picture is
 * not shown in its place.
 */
export function TracePreviewImg({ src, alt }: { src?: string; alt: string }): ReactNode {
  const isOfWorkspace = src?.startsWith(OF_WORKSPACES) === true;
  return (
    <div className="sas-preview">
      {!src && 'no preview'}
      {src && !isOfWorkspace && <img src={src} alt={alt} loading="lazy" />}
      {isOfWorkspace && <FetchedPicture key={src} src={src} alt={alt} />}
    </div>
  );
}

function FetchedPicture({ src, alt }: { src: string; alt: string }): ReactNode {
  const place = useRef<HTMLSpanElement>(null);
  /** Null when there is none to be had. */
  const [address, setAddress] = useState<string | null>();
  // Nothing is loaded until the place comes within 200 px of the view, and then just once, as the
  // observer is disconnected first.
  useEffect(() => {
    const end = new AbortController();
    let made = '';
    async function load(): Promise<void> {
      const answer = await adminFetch(src, { signal: end.signal }).catch(() => null);
      const bytes = answer?.ok ? await answer.blob().catch(() => null) : null;
      // Has to stand before the object URL is made: the cleanup has run by then and could no
      // longer revoke it.
      if (end.signal.aborted) return;
      made = bytes ? URL.createObjectURL(bytes) : '';
      setAddress(made || null);
    }
    const near = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        near.disconnect();
        void load();
      },
      { rootMargin: '200px' },
    );
    near.observe(place.current!);
    return () => {
      near.disconnect();
      end.abort();
      // Frees the picture's bytes; with nothing made, the empty text is no object URL and the call
      // does nothing.
      URL.revokeObjectURL(made);
    };
  }, [src]);
  if (address) return <img src={address} alt={alt} />;
  // Undefined while waiting or loading, null after a failure.
  return <span ref={place}>{address === null ? 'no preview' : '…'}</span>;
}
