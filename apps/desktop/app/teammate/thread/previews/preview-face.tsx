// A small page with what a file looks like.
import type { ReactNode } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { PreviewEntry } from './draw-preview.ts';
import './preview-face.css';

/**
 * Holds even if an entry's head brings more lines.
 */
const MOST_LINES = 9;

export function PreviewFace({ entry, file }: { entry: PreviewEntry; file: ReceivedFile }): ReactNode {
  if (entry.kind === 'doc' || entry.kind === 'text') {
    return (
      <span className="rp-face" data-kind={entry.kind} dir="auto">
        {entry.head.lines.slice(0, MOST_LINES).map((line, at) => (
          <span key={at}>{line || '\u00a0'}</span>
        ))}
      </span>
    );
  }
  // An image entry has no address of its own, so the file has to be the one that the entry was
  // drawn from. Without an address nothing is shown, rather than an empty picture.
  const address = entry.kind === 'image' ? file.url : entry.url;
  if (!address) return null;
  return (
    <span className="rp-face" data-kind={entry.kind}>
      <img src={address} alt="" draggable={false} decoding="async" />
    </span>
  );
}
