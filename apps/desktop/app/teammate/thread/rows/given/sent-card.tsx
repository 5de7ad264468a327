// What the person has sent. A file that lies on this device shows its picture, and a press opens it.
import { Hash } from 'lucide-react';
import type { ReactNode } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import type { SentRecord } from '../../../../core/asks/sent-ledger.ts';
import { hostPreviews } from '../../candidates/candidate-tile.tsx';
import { FamilyGlyph } from '../../candidates/kind-glyph.tsx';
import { useOwnLook } from '../../candidates/own-look.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import './given.css';

export interface SentCardProps {
  env: ThreadEnv;
  /** What this device remembers of it. */
  rec: SentRecord | null;
  /** The words for a value that went in place of a file. */
  number?: string;
  /** The title says what it was. */
  known: boolean;
  title: string;
  targetId: string;
  state: string;
  /** It hasn't left yet. */
  wait?: boolean;
  /** The line under the title. */
  children: ReactNode;
}

export function SentCard(props: SentCardProps): ReactNode {
  const { env, rec, number, known, title, targetId, state, wait = false, children } = props;
  const { t, host, say } = env;
  const candidate = rec?.ref ? candidateOf(rec, rec.ref) : null;
  const own = candidate !== null && hostPreviews(host) && host.ownsCandidate!(candidate);
  const look = useOwnLook(host, candidate ?? NOTHING, own, say, null);
  const family = kindFamily(rec?.kind, rec?.name || title);
  return (
    <div
      className="tt-card tw-sent"
      data-state={state}
      data-target={targetId}
      data-ready={look.ready || undefined}
      data-candidate-tile=""
    >
      <span className="tw-tile" aria-hidden="true">
        {number ? <Hash size={20} /> : look.ready ? look.face : <FamilyGlyph family={family} size={20} />}
      </span>
      <div className="tt-card-words">
        <strong data-known={known || undefined}>
          <bdi>{title}</bdi>
        </strong>
        <div className="tt-quiet" data-waits={wait || undefined}>
          {children}
        </div>
      </div>
      {own && !number && look.canView && (
        <button
          type="button"
          className="tw-view"
          aria-label={t('teammate.requests.viewName', { name: title })}
          data-testid="teammate-sent-view"
          onClick={look.view}
        />
      )}
      {look.viewer}
    </div>
  );
}

function candidateOf({ name, kind, sizeBytes, folder, modifiedAt, agentDeviceId }: SentRecord, ref: string) {
  return { ref, name, kind, sizeBytes, folder, modifiedAt, agentDeviceId } satisfies OfferCandidate;
}

const NOTHING: OfferCandidate = { ref: '', name: '' };
