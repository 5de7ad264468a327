// The picture of a file that this computer offers, for the person who decides on it. The computer's program hands over small
// pictures; of all else, this window draws one.
import type { AgentFile, TeammateAgentBridge, TeammateW3 } from '#shared/shell/teammate-agent.ts';
import { ownPicture } from './own-pictures.ts';

type Thumbnail = TeammateAgentBridge['candidateThumbnail'];

export function offeredPicture(
  { candidateThumbnail }: { candidateThumbnail: Thumbnail },
  w3: Pick<TeammateW3, 'invoke'>,
): Thumbnail {
  return async (ref, ...how) => {
    const small = await candidateThumbnail(ref, ...how);
    if (small) return small;
    // The bridge's own call fetches the whole file, and films are large.
    const file = (await w3.invoke('agent:candidateFile', [ref])) as AgentFile | null;
    const dataUrl = file && (await ownPicture(file, ...how));
    return dataUrl ? { dataUrl } : null;
  };
}
