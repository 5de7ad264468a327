// A file that was sent with some work: a picture can be opened in its full size.
import type { ReactNode } from 'react';
import { AuthedThumb } from './authed-thumb.tsx';
import './form.css';

export interface SeenFileProps {
  /** An address of the service. */
  url: string;
  name: string;
  contentType: string | null;
  /** What the link to the whole picture says. */
  openLabel: string;
  size?: number;
}

export function SeenFile({ url, name, contentType, openLabel, size }: SeenFileProps): ReactNode {
  const kind = contentType?.startsWith('video/') ? 'video' : undefined;
  const thumb = <AuthedThumb url={url} name={name} kind={kind} size={size} />;
  if (!contentType?.startsWith('image/')) return thumb;
  return (
    <span className="pk-seen">
      {thumb}
      <a href={url} target="_blank" rel="noopener noreferrer" aria-label={`${openLabel}: ${name}`}>
        {openLabel}
      </a>
    </span>
  );
}
