// Shows the person their own files at this computer, before they decide.
import type { AgentCore, CallsOf } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { isLeftAlone } from '../receiving/what-runs.ts';
import { sentElsewhere } from '../sending/sent-list.ts';
import { smallPicture } from '../small-picture.ts';

type Calls = Pick<CallsOf<'answering'>, 'candidateThumbnail' | 'candidateFile' | 'viewCandidate'>;

/** A ref leads only to a file that is still shared, or that the person has found elsewhere and sent. */
export function candidateCalls(core: AgentCore): Calls {
  const { desk } = core;
  const read = async (ref: string) => (await core.search.read(ref)) ?? sentElsewhere(core, ref);
  return {
    async candidateThumbnail(ref) {
      const file = await read(ref);
      return file && smallPicture(file);
    },
    async candidateFile(ref) {
      const file = await read(ref);
      return file && core.addressOf(file);
    },
    async viewCandidate(ref) {
      const file = await read(ref);
      if (!file) throw new AgentError('FILE_GONE', 404);
      await (isLeftAlone(file.name) ? desk.showInFolder(file.path) : desk.open(file.path));
    },
  };
}
