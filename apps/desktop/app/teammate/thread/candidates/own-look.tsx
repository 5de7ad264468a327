// A file that lies on this device shows what it looks like, and can be looked at before it goes.
import { type MouseEvent, type ReactNode, useState } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { PreviewFace } from '../previews/preview-face.tsx';
import { useReceivedPreview } from '../previews/use-received-preview.tsx';
import { type Say, useCandidateFile, useCandidateThumb, useCandidateView } from './own-files.ts';

const ReceivedPeek = lazyNamed(() => import('../peek/received-peek.tsx'), 'ReceivedPeek');

export interface OwnLook {
  /** The picture. */
  face: ReactNode;
  /** There is one. */
  ready: boolean;
  canView: boolean;
  view(event: MouseEvent): void;
  /** The file at full size, while it is open. */
  viewer: ReactNode;
}

/** What a look grows from. */
const TILES = '[data-dock-tile], [data-candidate-tile]';
const log = createLogger('teammate');

/** `own`: the host has offered the file from this device. Each host can only do one of the two. */
export function useOwnLook(
  host: TeammateHost,
  candidate: OfferCandidate,
  own: boolean,
  say: Say,
  ask: { text: string } | null,
): OwnLook {
  const inSystem = Boolean(own && host.candidateThumbnail && host.viewCandidate);
  const inPage = Boolean(own && !inSystem && host.candidateFile);
  const thumb = useCandidateThumb(host, candidate, inSystem);
  const viewInSystem = useCandidateView(host, candidate, say);
  const file = useCandidateFile(host, candidate, inPage);
  const preview = useReceivedPreview(file, host);
  const [origin, setOrigin] = useState<Element | null>(null);

  if (inSystem) {
    return {
      face: thumb && <img src={thumb} alt="" draggable={false} decoding="async" />,
      ready: thumb !== null,
      canView: true,
      view: (event) => void viewInSystem(event),
      viewer: null,
    };
  }
  const entry = inPage && file && preview.is === 'ready' ? preview.entry : null;
  if (!entry || !file) return NOTHING;
  return {
    face: <PreviewFace entry={entry} file={file} />,
    ready: true,
    canView: true,
    view(event) {
      event.preventDefault();
      event.stopPropagation();
      setOrigin(event.currentTarget.closest(TILES) ?? event.currentTarget);
      log.info('[teammate-view] own file shown in the page', { kind: entry.kind });
    },
    viewer: origin && (
      <ReceivedPeek file={file} entry={entry} own origin={origin} ask={ask} onClose={() => setOrigin(null)} />
    ),
  };
}

const NOTHING: OwnLook = { face: null, ready: false, canView: false, view: () => {}, viewer: null };
