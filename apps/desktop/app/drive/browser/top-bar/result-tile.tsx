// The small picture of a page that was found by its words.

import { FileText, Folder } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { thumbSrc } from '../rows/thumb-src.ts';
import './result-tile.css';

/** A picture that failed to load stays away; the icon of its kind stands in its place. */
export function ResultTile({ kind, thumbnailUrl }: { kind: string; thumbnailUrl?: string | null }): ReactNode {
  const [hasFailed, setFailed] = useState(false);
  const Icon = kind === 'folder' ? Folder : FileText;
  return (
    <span className="rt" data-kind={kind}>
      {thumbnailUrl && !hasFailed ? (
        <img
          src={thumbSrc(thumbnailUrl)}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setFailed(true)}
        />
      ) : (
        <Icon size={17} aria-hidden="true" />
      )}
    </span>
  );
}
