// A file that is offered, as its person sees it: its picture where it lies on this device, and the way to look at it.
import { Eye } from 'lucide-react';
import type { ReactNode } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { ClipMark } from '../../summon/results/clip-mark.tsx';
import './candidates.css';
import { FamilyGlyph } from './kind-glyph.tsx';
import type { Say } from './own-files.ts';
import { useOwnLook } from './own-look.tsx';

export interface CandidateProps {
  candidate: OfferCandidate;
  host: TeammateHost;
  say: Say;
  /** A search in the opened file begins with its words. */
  ask: { text: string } | null;
  /** The person opens it. */
  onView?(): void;
}

/** The host can show files that are only offered. */
export function hostPreviews({ ownsCandidate, candidateThumbnail, candidateFile }: TeammateHost): boolean {
  return Boolean(ownsCandidate && (candidateThumbnail ?? candidateFile));
}

/** A press on it opens the file, too; the keyboard and screen readers have `CandidateView` for that. */
export function CandidateTile({ candidate, host, say, ask, onView }: CandidateProps): ReactNode {
  const own = ownOn(host, candidate);
  const look = useOwnLook(host, candidate, own, say, ask);
  const family = kindFamily(candidate.kind, candidate.name);
  const glyph = <FamilyGlyph family={family} size={hostPreviews(host) ? 22 : 18} />;
  if (!own) {
    return (
      <span className="tc-tile" data-candidate-tile="" aria-hidden="true">
        {glyph}
      </span>
    );
  }
  return (
    <>
      <button
        type="button"
        className="tc-tile"
        data-candidate-tile=""
        data-ready={look.ready || undefined}
        tabIndex={-1}
        aria-hidden="true"
        onClick={(event) => {
          onView?.();
          look.view(event);
        }}
      >
        {glyph}
        {look.ready && <span className="tc-face">{look.face}</span>}
        {look.ready && <ClipMark row={candidate} silent />}
      </button>
      {look.viewer}
    </>
  );
}

export function CandidateView({
  candidate,
  host,
  say,
  ask,
  onView,
  testId,
}: CandidateProps & { testId?: string }): ReactNode {
  const { t } = useTranslation();
  const look = useOwnLook(host, candidate, ownOn(host, candidate), say, ask);
  if (!look.canView) return null;
  return (
    <>
      <button
        type="button"
        className="tt-link tc-view"
        aria-label={t('teammate.requests.viewName', { name: candidate.name })}
        data-testid={testId}
        onClick={(event) => {
          onView?.();
          look.view(event);
        }}
      >
        <Eye size={16} aria-hidden="true" />
        {t('teammate.requests.view')}
      </button>
      {look.viewer}
    </>
  );
}

function ownOn(host: TeammateHost, candidate: OfferCandidate): boolean {
  return hostPreviews(host) && host.ownsCandidate!(candidate);
}
