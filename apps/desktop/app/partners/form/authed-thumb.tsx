// A file that only those may see whom it concerns: a picture in small, and a link to everything else.
import { type ReactNode, useEffect, useState } from 'react';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import './form.css';

export interface AuthedThumbProps {
  /** An address of the service. Nobody else's is asked for anything. */
  url: string;
  name?: string;
  kind?: string;
  headers?(): Record<string, string>;
  /** In pixels. */
  size?: number;
}

export function AuthedThumb(props: AuthedThumbProps): ReactNode {
  const { url, name = '', kind, headers = credentialHeaders, size = 96 } = props;
  const isVideo = kind === 'video' || /\.(?:mp4|m4v|webm|mov)$/i.test(name);
  const [picture, setPicture] = useState<{ url: string; source: string | null }>();
  const isKnown = picture?.url === url;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the headers are those of the moment; the file is the address's.
  useEffect(() => {
    if (isVideo) return;
    const leaving = new AbortController();
    let source: string | null = null;
    void loadPicture(url, headers(), leaving.signal).then((blob) => {
      if (leaving.signal.aborted) return;
      source = blob && URL.createObjectURL(blob);
      setPicture({ url, source });
    });
    return () => {
      leaving.abort();
      if (source) URL.revokeObjectURL(source);
    };
  }, [url, isVideo]);

  if (!isVideo && !isKnown)
    return <span className="pk-thumb" title={name} style={{ width: size, height: size }} />;
  if (!isVideo && picture?.source) {
    return (
      <img
        className="pk-thumb"
        src={picture.source}
        alt={`Attachment ${name}`.trim()}
        title={name}
        width={size}
        height={size}
        onError={() => setPicture({ url, source: null })}
      />
    );
  }
  return (
    <a className="pk-file" href={url} target="_blank" rel="noopener noreferrer" title={name}>
      {isVideo ? '▶' : '📎'} {name || 'file'}
    </a>
  );
}

/** Null for whatever can't be drawn. Never fails. */
async function loadPicture(
  url: string,
  headers: Record<string, string>,
  signal: AbortSignal,
): Promise<Blob | null> {
  const address = URL.parse(url, location.href);
  const own = [location.origin, new URL(apiBase(), location.href).origin];
  if (!address || !own.includes(address.origin)) return null;
  try {
    const response = await fetch(url, { headers, credentials: 'include', signal });
    const isPicture = response.ok && response.headers.get('Content-Type')?.startsWith('image/');
    if (isPicture) return await response.blob();
    await response.body?.cancel();
  } catch {
    // As for everything that isn't a picture: the link stays.
  }
  return null;
}
