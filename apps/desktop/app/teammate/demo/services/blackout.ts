// Numbers are covered in the demo as anywhere else; what becomes of the copy is only noted.
import { isPicturePdf, writePicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { statementPdf } from '../../blackout/statement-pdf.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type DemoGlobals, demoGlobals } from './demo-globals.ts';

export interface StagedCopy {
  targetId: string;
  ref: string;
  pages: number;
  /** How many values are hidden in it. */
  keys: number;
  /** The kinds of these values. */
  kinds: string[];
  imageOnly: boolean;
  jpegBytes: number;
}

export interface BlackoutContext {
  /** Whether it lies on the person's own computers. */
  owns(candidate: OfferCandidate): boolean;
  wait(ms: number): Promise<void>;
  /** The file itself; null where the demo has only its row. */
  bytesOf?(candidate: OfferCandidate): Promise<Uint8Array | null>;
  /** No copy can be vouched for. */
  leaks?: boolean;
}

type BlackoutHost = Required<Pick<TeammateHost, 'blackoutRead' | 'blackoutStage' | 'blackoutDrop'>>;

export function mockBlackoutHost(
  { owns, wait, bytesOf, leaks }: BlackoutContext,
  page: DemoGlobals = demoGlobals(),
): BlackoutHost {
  const staged: StagedCopy[] = [];
  const dropped: string[] = [];
  page.__tmBlackout = { staged: () => structuredClone(staged), dropped: () => [...dropped] };
  return {
    async blackoutRead(_ask, candidate) {
      if (!owns(candidate) || !/\.pdf$/i.test(candidate.name)) return null;
      await wait(150);
      return { bytes: (await bytesOf?.(candidate)) ?? statementPdf(), name: candidate.name };
    },
    async blackoutStage({ target }, { ref }, { pages, keys, kinds }) {
      await wait(500);
      const pdf = writePicturePdf(pages);
      staged.push({
        targetId: target.id,
        ref,
        pages: pages.length,
        keys: keys.length,
        kinds: [...kinds],
        imageOnly: isPicturePdf(pdf),
        jpegBytes: pages.reduce((sum, { jpeg }) => sum + jpeg.length, 0),
      });
      if (leaks) throw Object.assign(new Error('BLACKOUT_LEAK'), { code: 'BLACKOUT_LEAK' });
      return { proof: 'read-back', pages: pages.length, bytes: pdf.length };
    },
    async blackoutDrop({ target }, { ref }) {
      dropped.push(`${target.id}:${ref}`);
    },
  };
}
