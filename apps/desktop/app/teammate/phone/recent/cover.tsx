// What a file looks like on a tile: what is in it where that can be drawn, otherwise a cover of its kind.
import type { ReactNode } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { PreviewFace } from '../../thread/previews/preview-face.tsx';
import { useReceivedPreview } from '../../thread/previews/use-received-preview.tsx';
import { extLabel, type RecentFile, type RecentKind } from './recent-files.ts';

/**
 * Heights in per cent. They are also the React keys, so no two may be equal.
 */
const BARS = [38, 62, 48, 84];
const CELLS = 12;
/**
 * Names repeat here, so the lines are keyed by their position.
 */
const LINES = ['heading', 'line', 'line', 'short', 'line'];

export function Face({ entry, host }: { entry: RecentFile; host: TeammateHost }): ReactNode {
  const preview = useReceivedPreview(entry.file, host);
  // The cover stands in as long as the preview isn't ready, and for good where its kind is "os".
  if (preview.is !== 'ready' || preview.entry.kind === 'os') return <Cover entry={entry} />;
  return (
    <span className="tr-face" data-testid="teammate-phone-recent-face" aria-hidden="true">
      <PreviewFace entry={preview.entry} file={entry.file} />
      {entry.kind !== 'image' && <Label name={entry.name} />}
    </span>
  );
}

export function Cover({
  entry: { kind, url, name },
}: {
  entry: Pick<RecentFile, 'kind' | 'url' | 'name'>;
}): ReactNode {
  // An image without an address falls through to the drawn cover.
  return (
    <span className="tr-cover" data-kind={kind} aria-hidden="true">
      {kind === 'image' && url ? <img src={url} alt="" draggable={false} /> : <Drawn kind={kind} name={name} />}
    </span>
  );
}

/**
 * Decks get bars and sheets get cells. Every other kind gets lines of text, including an image
 * that has no address yet.
 */
function Drawn({ kind, name }: { kind: RecentKind; name: string }): ReactNode {
  return (
    <>
      {kind === 'deck' && BARS.map((height) => <i key={height} style={{ height: `${height}%` }} />)}
      {kind === 'sheet' && Array.from({ length: CELLS }, (_, at) => <i key={at} />)}
      {kind !== 'deck' && kind !== 'sheet' && LINES.map((line, at) => <i key={at} data-line={line} />)}
      <Label name={name} />
    </>
  );
}

function Label({ name }: { name: string }): ReactNode {
  const label = extLabel(name);
  // An empty label draws nothing, not even an empty badge.
  return label && <b>{label}</b>;
}
