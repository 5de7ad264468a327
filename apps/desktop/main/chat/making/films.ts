// Films that are asked for in a chat. Pages that were named become a film of slides; else the person chooses what it is made of,
// or first which kind of film it is.
import type { CreateFlowHandoff } from '#shared/chat/chat-thread.ts';
import { availableKinds, type OutputTypeId } from '#shared/page/making/output-types.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { refuse } from '../attachments/uploads.ts';
import type { ChatFiles } from '../chat-files.ts';
import { handoffOf } from '../message-notes.ts';
import { resolveInto } from '../tools/model-paths.ts';

/** Which films can be made here: of slides alone, or explainers as well. */
export type FilmsHere = 'slides' | 'all';

export function kindsHere(films: FilmsHere | undefined): OutputTypeId[] {
  return films ? [...availableKinds(), 'video'] : availableKinds();
}

/** `named`: paths of pages, with commas between them. `hasSources`: there is something of the person's own to show. */
export async function filmMarker(
  store: LocalStore,
  films: FilmsHere,
  { named, hasSources }: { named: string; hasSources: boolean },
): Promise<Pick<CreateFlowHandoff, 'videoFrom' | 'videoFromAsk' | 'videoChoice'>> {
  const found = await Promise.all(
    named
      .split(/[,\n]/)
      .filter((path) => path.trim())
      .map((path) => resolveInto(store, path)),
  );
  const paths = found.flatMap((place) => ('path' in place && place.kind === 'page' ? place.path : []));
  if (paths.length > 0) return { videoFrom: { paths } };
  if (films === 'slides') return { videoFromAsk: true };
  return { videoChoice: hasSources ? 'slides' : 'explainer' };
}

/** The person has said which kind of film a reply's is to be. */
export function videoChoice(files: ChatFiles) {
  return (
    threadId: string,
    { messageId, kind }: Record<string, unknown>,
  ): Promise<{ handoff: CreateFlowHandoff; materialIds: string[] }> => {
    if (kind !== 'slides' && kind !== 'explainer') throw refuse('kind is "slides" or "explainer"');
    return files.mutateThread(threadId, (_, { messages }) => {
      const message = messages.find(({ id }) => id === messageId);
      const flow = handoffOf(message?.meta);
      if (!message || !flow?.videoChoice) throw new LocalHttpError(404, 'Not Found');
      const { videoChoice: _choice, ...rest } = flow;
      const handoff: CreateFlowHandoff = { ...rest, ...(kind === 'slides' && { videoFromAsk: true }) };
      message.meta = { ...message.meta, createFlow: handoff };
      const { materialIds } = message.meta;
      return { handoff, materialIds: Array.isArray(materialIds) ? materialIds.map(String) : [] };
    });
  };
}
