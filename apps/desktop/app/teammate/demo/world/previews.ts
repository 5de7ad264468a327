// How the files of the demo look, and what they hold: those that the person's computers offer, and those that have come.
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { download } from '../../hosts/download.ts';
import { ownPicture } from '../../hosts/own-pictures.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { candidateAsFile } from '../../transfer/previews/candidate-previews.ts';
import { mockThumbnail } from '../pictures/thumbnail.ts';
import { MAC, PC } from './cast.ts';
import { sampleBytes } from './sample-bytes.ts';
import type { World } from './world.ts';

/**
 * Required drops the optional mark from these host methods, so whoever holds the result calls them
 * without a check.
 */
type Previews = Required<
  Pick<TeammateHost, 'ownsCandidate' | 'candidateFile' | 'candidateThumbnail' | 'receivedThumbnail' | 'save'>
>;

const PICTURE_MS = 160;

export function previews(world: World): Previews {
  // The device id decides when there is one. Otherwise the part of the ref before its first colon
  // does, so a ref of MAC, a colon and "s1" counts as the Mac's.
  const ownsCandidate = ({ agentDeviceId, ref }: OfferCandidate): boolean =>
    [MAC, PC].includes(agentDeviceId ?? ref.split(':')[0]!);

  // Name and type come from the bytes, not from the row: sampleBytes may answer with a text file
  // whose ending differs from the candidate's.
  async function blobOf(candidate: OfferCandidate): Promise<{ file: Blob; name: string; type: string }> {
    const { bytes, name, type } = await sampleBytes(world, candidate);
    return { file: new Blob([bytes as Uint8Array<ArrayBuffer>], { type }), name, type };
  }

  return {
    ownsCandidate,
    async candidateFile(candidate) {
      if (!ownsCandidate(candidate)) return null;
      const { file, name, type } = await blobOf(candidate);
      return candidateAsFile(candidate.ref, { file, name, type, size: file.size });
    },
    async candidateThumbnail(candidate, { size } = {}) {
      if (!ownsCandidate(candidate)) return null;
      const { file, name, type } = await blobOf(candidate);
      const url = URL.createObjectURL(file);
      // The await matters: without it, the finally block would revoke the address while ownPicture
      // may still be reading from it.
      try {
        return await ownPicture({ url, name, type, size: file.size }, size);
      } finally {
        URL.revokeObjectURL(url);
      }
    },
    async receivedThumbnail({ name, type, answer }) {
      // An answer is a value and no file, so there is nothing to draw.
      if (answer) return null;
      await world.wait(PICTURE_MS);
      return mockThumbnail({ name, kind: kindOfType(type) });
    },
    async save(file) {
      download(file);
    },
  };
}

/**
 * The first part found within the type wins. A type with "wordprocessingml" in it gives "doc", one
 * with "spreadsheetml" gives "sheet", and "text/plain" matches no row and ends as "other".
 */
const KINDS: readonly [part: string, kind: string][] = [
  ['pdf', 'pdf'],
  ['word', 'doc'],
  ['presentation', 'slides'],
  ['sheet', 'sheet'],
  ['image/', 'image'],
];

function kindOfType(type: string): string {
  return KINDS.find(([part]) => type.includes(part))?.[1] ?? 'other';
}
