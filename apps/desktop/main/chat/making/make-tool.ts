// The tool by which a model makes things in a chat. Files that it has written itself are made at once; all else is handed over to
// whoever builds pages, once in a reply. What it can't have is refused in words that tell it how to go on.
import { attachKind } from '#shared/chat/attachment-rules.ts';
import type { ChatArtifact, CreateFlowHandoff } from '#shared/chat/chat-thread.ts';
import { isOutputType } from '#shared/page/making/output-types.ts';
import { withoutFence } from '#shared/page/model-talk.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { askedMedia, namedOutputType } from '../artifacts/asked-output.ts';
import { applyChatTarget, type ChatPlacement } from '../artifacts/targets.ts';
import type { ChatArtifactRecord, ChatFiles, ChatMessageRecord } from '../chat-files.ts';
import type { ChatSpace } from '../chat-space.ts';
import { handoffOf, materialFrom, titleFromMessage } from '../message-notes.ts';
import type { DeviceTurnState, MakeNote } from '../tools/live-turns.ts';
import { resolveInto } from '../tools/model-paths.ts';
import { type FilmsHere, filmMarker, kindsHere } from './films.ts';
import { type FileMaking, sheetFolder } from './make-file.ts';

const MOST_FILES = 5;
const MOST_TITLE = 120;

export interface MakeToolOptions {
  files: ChatFiles;
  space: ChatSpace;
  films?: FilmsHere;
  making: FileMaking;
  cardOf(artifact: ChatArtifactRecord): ChatArtifact;
  cannotMake(medium: string): string;
  log(line: string): void;
}

type Answer = { content: string; isError?: true };
type Input = Record<string, unknown>;

export function makeTool({ files, space, films, making, cardOf, cannotMake, log }: MakeToolOptions) {
  const { store } = files;

  async function make(state: DeviceTurnState, turnId: string, input: Input, events: object[]): Promise<Answer> {
    const asked = state.said.split('\n').at(-1) ?? '';
    const given = wordsIn(input.type);
    const written = typeof input.content === 'string' && input.content.trim() ? input.content : '';
    const content = withoutFence(written, wordsIn(input.filename));
    const placement = applyChatTarget(state.target, {
      outputType: given || (content ? '' : (namedOutputType(asked) ?? '')),
      into: wordsIn(input.into),
    });
    const type = String(placement.outputType ?? '');

    const refuse = (why: string, text: string): Answer => {
      const note: MakeNote = {
        type: (type || 'invalid').slice(0, 20),
        source: sourceOf(state, placement).slice(0, 10),
        via: state.target?.kind ? 'target' : 'words',
        result: 'refused',
        why,
      };
      state.refused.push(note);
      log(
        `[local-chats] make refused why=${why} type=${note.type.replace(/[^\w-]/g, '')}` +
          ` contentLen=${typeof input.content === 'string' ? content.length : -1}`,
      );
      return { content: text, isError: true };
    };

    if (content) return makeWritten(state, turnId, { input, content, type, placement, events, refuse });

    if (state.handoff)
      return refuse('again', 'Something is being made already. Finish your reply; the rest can come after it.');
    const isFilm = type === 'video';
    const medium = isFilm ? !films && 'a video' : askedMedia(asked).find((one) => one === 'a 3D model');
    if (medium) return refuse('medium', cannotMake(medium));
    if (type === 'sheet')
      return refuse('content', 'A spreadsheet is made of its cells: write them into content as CSV.');
    if (!isOutputType(type) || !kindsHere(films).includes(type))
      return refuse(
        'type',
        type === 'file' || type === 'pdf' || input.filename
          ? 'content is empty: write all of the file into it.'
          : `type is missing. It is one of ${kindsHere(films).join(', ')}; a file needs filename and content.`,
      );
    const mode = wordsIn(input.mode) || state.target?.mode || state.mode;
    if (state.cowriteAsk && !mode) return refuse('mode', ASK_FOR_MODE);
    // A page that a film goes into is one that it shows.
    const shown = isFilm && /\.html?$/i.test(placement.into ?? '') ? placement.into! : '';
    const into = await placeFor(store, state, shown ? { ...placement, into: undefined } : placement);
    if ('error' in into) return refuse('into', into.error);

    const request = wordsIn(input.request) || asked || wordsIn(input.title);
    const createFlow = handoffOf({
      createFlow: {
        request,
        outputType: type,
        source: sourceOf(state, placement),
        said: state.said,
        mode,
        title: (wordsIn(input.title) || titleFromMessage(request)).slice(0, MOST_TITLE),
        into: into.place,
        intent: placement.intent,
        // Whoever makes it sees neither the files nor the conversation.
        material: materialFrom(state.reads),
        ...(isFilm &&
          films &&
          (await filmMarker(store, films, {
            named: wordsIn(input.pages) || shown,
            hasSources: state.reads.length > 0,
          }))),
      },
    });
    if (!createFlow) return refuse('request', 'request is empty: write what is to be built.');
    await keepHandoff(state.threadId, turnId, createFlow);
    state.handoff = createFlow;
    events.push({ type: 'createFlow', createFlow });
    return {
      content: `Handed over: "${createFlow.title}" is built as soon as your reply has ended. Say that in one sentence, and don't write it out here.`,
    };
  }

  interface Written {
    input: Input;
    content: string;
    type: string;
    placement: ChatPlacement;
    events: object[];
    refuse(why: string, text: string): Answer;
  }

  async function makeWritten(
    state: DeviceTurnState,
    turnId: string,
    { input, content, type, placement, events, refuse }: Written,
  ): Promise<Answer> {
    if (state.filesMade >= MOST_FILES)
      return refuse('many', `At most ${MOST_FILES} files are made in one reply. Offer to go on in the next.`);
    const named = wordsIn(input.filename) || (type === 'sheet' ? `${wordsIn(input.title)}.csv` : '');
    // Who asks for a workbook gets a sheet, which can be saved as one.
    const fileName = named.replace(/\.(?:xlsx?|ods)$/i, '.csv');
    const isSheet = (type === 'sheet' || fileName !== named) && attachKind(fileName) === 'sheet';
    try {
      const artifact = isSheet
        ? await making.makeSheetFromCsv(
            ...([state.threadId, turnId, fileName, content] as const),
            await sheetFolder(store, state.target, placement, space),
          )
        : await making.makeFile(state.threadId, turnId, fileName, content, state.said);
      state.filesMade++;
      events.push({ type: 'artifact', artifact: cardOf(artifact) });
      return {
        content: `Made "${artifact.name}". The person sees it as a card; don't repeat what is in it.`,
      };
    } catch (error) {
      return refuse('file', (error as Error).message);
    }
  }

  /** At once, so that it can be gone on with if the program ends before the reply does. */
  function keepHandoff(threadId: string, turnId: string, createFlow: CreateFlowHandoff): Promise<void> {
    return files.mutateThread(threadId, (_, { messages }) => {
      const reply = messages.find(({ id }) => id === turnId);
      if (reply) reply.meta = { ...reply.meta, createFlow };
    });
  }

  return make;
}

const ASK_FOR_MODE =
  'Not yet: ask the person how it should be written, and make it after their answer. End your reply with two replies for them, one naming "Vyr" (you write it together) and one naming "Auto" (it is built for them).';

/**
 * Whether the person has said how it should be written: only an answer to that question counts, in whatever words. The two
 * replies that they are offered name "Vyr" and "Auto".
 */
export function personChoseMode(lastReply: Pick<ChatMessageRecord, 'meta'> | undefined): boolean {
  const { refused, replies } = lastReply?.meta ?? {};
  const offered = Array.isArray(replies) ? replies.map(String) : [];
  const wasAsked = Array.isArray(refused) && refused.some((note) => (note as MakeNote | null)?.why === 'mode');
  return wasAsked || [/\bvyr\b/i, /\bauto\b/i].every((name) => offered.some((reply) => name.test(reply)));
}

/** The top of the workspace is a folder, too, for whom it was asked for there. */
async function placeFor(
  store: LocalStore,
  state: DeviceTurnState,
  { into, toFiles }: ChatPlacement,
): Promise<{ place?: { kind: string; path: string } } | { error: string }> {
  if (toFiles) return { place: { kind: 'folder', path: store.keyOf('') } };
  if (!into) return {};
  const found = await resolveInto(store, into);
  // The chip's folder may have gone since; what the model has named itself it can mend.
  if ('error' in found) return into === state.target?.folder ? {} : found;
  return { place: found };
}

function sourceOf({ reads }: DeviceTurnState, { into = '' }: ChatPlacement): CreateFlowHandoff['source'] {
  if (/\.html?$/i.test(into)) return 'page';
  return reads.length > 0 ? 'chat' : 'new';
}

function wordsIn(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
