// Shows the person their own files at this computer, before they decide.
import { readFile } from 'node:fs/promises';
import type { AgentCore, CallsOf } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { isLeftAlone } from '../receiving/what-runs.ts';

type Calls = Pick<CallsOf<'answering'>, 'candidateThumbnail' | 'candidateFile' | 'viewCandidate'>;

/** A larger picture is shown by its kind alone. */
const PICTURE_BYTES = 2 * 2 ** 20;
const PICTURES = new Set(['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif']);

/** A ref leads only to a file that is still shared. */
export function candidateCalls(core: AgentCore): Calls {
  const { desk } = core;
  return {
    async candidateThumbnail(ref) {
      const file = await core.search.read(ref);
      if (!file || !PICTURES.has(file.type) || file.sizeBytes > PICTURE_BYTES) return null;
      const bytes = await readFile(file.path);
      return { dataUrl: `data:${file.type};base64,${bytes.toString('base64')}` };
    },
    async candidateFile(ref) {
      const file = await core.search.read(ref);
      return file && core.addressOf(file);
    },
    async viewCandidate(ref) {
      const file = await core.search.read(ref);
      if (!file) throw new AgentError('FILE_GONE', 404);
      await (isLeftAlone(file.name) ? desk.showInFolder(file.path) : desk.open(file.path));
    },
  };
}
