// Whether an invitation of a firm can be accepted by the person who has opened its link.
import { fingerprintMatches } from '#shared/teammate/devices/key-fingerprint.ts';
import type { ConnectPreview } from '#shared/teammate/records/connections.ts';

export type AcceptVerdict =
  /** The service names another key than the link does. */
  'mismatch' | 'teammates' | 'otherEmail' | 'unverified' | 'connected' | 'ok';

type Facts = Omit<ConnectPreview, 'inviter' | 'firm' | 'role'> & { inviter: { publicKey: string } };

export function acceptVerdict(preview: Facts, fingerprint: string): AcceptVerdict {
  if (!fingerprintMatches(fingerprint, preview.inviter.publicKey)) return 'mismatch';
  if (preview.alreadyTeammates) return 'teammates';
  if (preview.forOtherEmail) return 'otherEmail';
  if (preview.needsVerifiedEmail) return 'unverified';
  return preview.alreadyConnected ? 'connected' : 'ok';
}
