// Pictures and bytes of files that this computer offers, for the person who decides on it.
import type { TeammateAgentBridge } from '#shared/shell/teammate-agent.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { previewKind } from './preview-kind.ts';
import { rememberedPictures } from './remembered-pictures.ts';

/**
 * `viewCandidate` may be missing; viewing then does nothing.
 */
type CandidateBridge = Pick<TeammateAgentBridge, 'candidateThumbnail'> &
  Partial<Pick<TeammateAgentBridge, 'viewCandidate'>>;
type CandidateAnswer = NonNullable<Awaited<ReturnType<TeammateAgentBridge['candidateFile']>>>;

/** It was offered by this computer. A ref with a colon names a file of another one. */
export function isOwnCandidate({ ref, agentDeviceId }: OfferCandidate, deviceId: string | null): boolean {
  // With the device "d1", a ref "x" without an agent device counts as its own, while "d2:x"
  // doesn't. As long as the device id is null, nothing does.
  return deviceId !== null && !ref.includes(':') && (agentDeviceId ?? deviceId) === deviceId;
}

export function candidatePreviews(
  bridge: CandidateBridge,
  deviceId: () => string | null,
): Required<Pick<TeammateHost, 'ownsCandidate' | 'candidateThumbnail' | 'viewCandidate'>> {
  const remembered = rememberedPictures();
  // The id is asked for at each check, so one that becomes known later counts from then on.
  const ownsCandidate = (candidate: OfferCandidate) => isOwnCandidate(candidate, deviceId());
  return {
    ownsCandidate,
    async candidateThumbnail(candidate, { size } = {}) {
      const { ref } = candidate;
      if (!ownsCandidate(candidate)) return null;
      // The two sizes need keys of their own, or one would be given for the other. An own ref has
      // no colon, so it can't clash with "card:".
      return size === 'card'
        ? remembered(`card:${ref}`, () => bridge.candidateThumbnail(ref, 'card'))
        : remembered(ref, () => bridge.candidateThumbnail(ref));
    },
    async viewCandidate(candidate) {
      if (ownsCandidate(candidate)) await bridge.viewCandidate?.(candidate.ref);
    },
  };
}

export function candidateFiles(
  bridge: Partial<Pick<TeammateAgentBridge, 'candidateFile'>>,
  deviceId: () => string | null,
): Required<Pick<TeammateHost, 'ownsCandidate' | 'candidateFile'>> {
  const ownsCandidate = (candidate: OfferCandidate) => isOwnCandidate(candidate, deviceId());
  return {
    ownsCandidate,
    async candidateFile(candidate) {
      if (!ownsCandidate(candidate)) return null;
      // A missing method, a failed call and an answer without a file all end as null.
      const answer = await bridge.candidateFile?.(candidate.ref).catch(() => null);
      return answer?.file ? candidateAsFile(candidate.ref, answer) : null;
    },
  };
}

/**
 * Only a picture gets an object URL. It holds on to the bytes until it is revoked, which is left
 * to whoever takes the file.
 */
export function candidateAsFile(ref: string, { file, name, type, size }: CandidateAnswer): ReceivedFile {
  // Settled before the preview kind, which depends on it. A size of 0 is kept; NaN falls back to
  // the file's own.
  const sizeBytes = Number.isFinite(size) ? size : file.size;
  const isPicture = previewKind(type, name, sizeBytes) === 'image';
  return {
    deliveryId: `cand:${ref}`,
    askId: '',
    name,
    type: type || 'application/octet-stream',
    sizeBytes,
    savedPath: null,
    receivedAt: '',
    url: isPicture && typeof URL.createObjectURL === 'function' ? URL.createObjectURL(file) : null,
    canOpen: false,
    // The bytes are read only when asked for, anew by each call.
    bytes: async () => new Uint8Array(await file.arrayBuffer()),
  };
}
