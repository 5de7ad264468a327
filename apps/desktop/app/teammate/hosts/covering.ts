// Hands the copy of a PDF whose private numbers are covered to the computer's own program, which sends it in place of the file.
import { bytesToB64 } from '#shared/crypto/base64.ts';
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import { restoreBridgeError } from './bridge-errors.ts';
import type { TeammateHost } from './teammate-host.ts';

type Covering = Required<Pick<TeammateHost, 'blackoutRead' | 'blackoutStage' | 'blackoutDrop'>>;

export function covering(w3: TeammateW3, candidateFile: NonNullable<TeammateHost['candidateFile']>): Covering {
  const ask = (verb: string, argument: object) =>
    w3.invoke(`w3:covering:${verb}`, argument).catch((error) => {
      throw restoreBridgeError(error);
    });
  /** Of each file as it was read last: its pages are drawn of these bytes, whatever has become of it since. */
  const digests = new Map<string, string>();
  return {
    async blackoutRead(_, candidate) {
      if (!/\.pdf$/i.test(candidate.name)) return null;
      const file = await candidateFile(candidate);
      if (!file?.bytes) return null;
      const bytes = await file.bytes();
      const digest = await crypto.subtle.digest('SHA-256', new Uint8Array(bytes));
      digests.set(candidate.ref, new Uint8Array(digest).toHex());
      return { bytes, name: file.name };
    },
    async blackoutStage({ target }, { ref }, { pages }) {
      const about = { targetId: target.id, ref };
      // One after another: a whole file in one message would hold the program up.
      for (const [at, { jpeg, widthPt, heightPt }] of pages.entries()) {
        await ask('page', { ...about, at, jpeg: bytesToB64(jpeg), widthPt, heightPt });
      }
      return (await ask('stage', { ...about, sha256: digests.get(ref) })) as {
        proof: string;
        pages: number;
        bytes: number;
      };
    },
    async blackoutDrop({ target }, { ref }) {
      await ask('drop', { targetId: target.id, ref });
    },
  };
}
