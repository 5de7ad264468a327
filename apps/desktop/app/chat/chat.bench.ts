// What a frame costs while Vyr answers in a long conversation.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { ChatMessage } from '#shared/chat/chat-thread.ts';
import type { Measure } from '#shared/measure.ts';
import '../core/kit/look.css';
import { I18nProvider } from '../core/words/provider.tsx';
import { chatApi } from './client/chat-api.ts';
import { enterWorkspace, openThread } from './store/chat-store.ts';
import { sendMessage } from './store/send.ts';
import { ChatView } from './view/chat-view.tsx';

const MESSAGES = 500;
const REPLY_CHARS = 8000;
/**
 * Together with the size of a delta this makes 200 × 4 = 800 characters a second.
 */
const DELTAS_A_SECOND = 200;
const DELTA_CHARS = 4;
const ROUNDS = 4;

/**
 * Measures the same stream of text twice: first appended to a bare text node, as the reference,
 * then sent through the store into the real ChatView. Each result is the frame whose scripts took
 * longest.
 */
export const measures: Measure[] = [
  {
    name: `longest script of a frame while a reply comes into ${MESSAGES} messages, ms`,
    async run() {
      // Has to come before any other animation frame is requested, since callbacks run in the
      // order in which they were requested and this one takes the time at which a frame begins.
      watchFrames();
      const place = document.createElement('div');
      place.style.cssText = 'display: grid; height: 100vh';
      document.body.append(place);
      const bare = document.createElement('div');
      bare.style.cssText = 'height: 100%; overflow: auto';
      const text = document.createTextNode('');
      // The reference holds the same texts as the conversation, so that both grow at the end of a
      // long page.
      bare.append(...BEFORE.map(({ content }) => paragraph(content)), text);
      place.append(bare);
      const reference = await frames(async (take) =>
        take((piece) => requestAnimationFrame(() => text.appendData(piece))),
      );
      // Gone before the chat is put in its place, so that its paragraphs add nothing to the second
      // measurement.
      bare.remove();

      // These stand in for the service, and are set before the store is first used, so the figures
      // don't depend on a network.
      chatApi.listThreads = async () => [THREAD];
      chatApi.openThread = async () => ({ thread: THREAD, messages: BEFORE, artifacts: [] });
      await enterWorkspace('ada');
      await openThread(THREAD.id);
      createRoot(place).render(createElement(I18nProvider, null, createElement(ChatView, HOST)));
      // Gives the first rendering of the 500 messages two seconds, to keep it out of the frames
      // that are measured.
      await new Promise((resolve) => setTimeout(resolve, 2000));
      const ours = await frames(async (take) => {
        // Plays one whole turn: the start with the person's message, the deltas at the pace of the
        // frames, then the finished reply. The ids are new in each round, because all four rounds
        // add to the same conversation.
        chatApi.send = async (_, hear) => {
          const said = message(crypto.randomUUID(), 'user', 'Tell me more');
          hear({ type: 'start', thread: THREAD, message: said, turnId: crypto.randomUUID() });
          await take((piece) => hear({ type: 'delta', text: piece }));
          if (!place.textContent?.includes('are by the harbour')) throw new Error('the reply is not shown');
          hear({ type: 'done', message: message(crypto.randomUUID(), 'assistant', REPLY) });
        };
        await sendMessage({ content: 'Tell me more', attachments: [], replyTo: null });
      });
      // The worst frame counts, not the average: a single long one is what a reader would notice.
      return { ours: Math.max(...ours), reference: Math.max(...reference), aim: { under: 16 } };
    },
  },
];

const nothing = () => undefined;
/**
 * The cast to never lets this object pass as the props without being checked, so a prop that
 * ChatView newly needs is not reported here by the type checker.
 */
const HOST: Parameters<typeof ChatView>[0] = {
  workspace: { id: 'ada', slug: 'ada' },
  kinds: [],
  makes: [],
  placeOf: () => '',
  films: { useFolders: () => [], saveFirst: async () => true, onMade: () => undefined },
  onGoThread: nothing,
  onOpenPage: nothing,
  onNeedAccount: nothing,
  onStartCreate: nothing,
} as never;

const PART = `## The boats

The **last boat** leaves at *nine*, says [the timetable](https://example.com/ferries). Bring cash: the machine takes \`coins\` only, and
in summer the queue is long. Whoever comes early has one of the seats that are by the harbour.

- The first one leaves at eight
- Dogs travel for free

| Boat | Leaves | Seats |
|---|---|---|
| Morning | 8:15 | 120 |
| Evening | 21:00 | 80 |

\`\`\`ts
const last = boats.findLast((boat) => boat.leaves < '22:00');
\`\`\`

`;
/**
 * Repeated until it is long enough and then cut at exactly 8000 characters, so it may end in the
 * middle of a table or a word.
 */
const REPLY = PART.repeat(Math.ceil(REPLY_CHARS / PART.length)).slice(0, REPLY_CHARS);
const THREAD = { id: 'long', title: 'Ferries', pinned: false, lastMessageAt: new Date().toISOString() };
/**
 * Even numbers are questions and odd ones answers: m0 asks, m1 replies with the whole of PART, up
 * to m499.
 */
const BEFORE = Array.from({ length: MESSAGES }, (_, n) =>
  n % 2 ? message(`m${n}`, 'assistant', PART) : message(`m${n}`, 'user', 'When does the last boat leave?'),
);

function message(id: string, role: ChatMessage['role'], content: string): ChatMessage {
  return {
    id,
    role,
    content,
    status: 'complete',
    createdAt: new Date().toISOString(),
    createFlow: null,
    replyTo: null,
    replies: [],
    errorCode: null,
  };
}

/**
 * Set as plain text: the Markdown isn't interpreted, and the reference pays nothing for it.
 */
function paragraph(text: string): HTMLElement {
  return Object.assign(document.createElement('p'), { textContent: text });
}

/**
 * What the scripts of each frame take while the reply comes in. It comes several times, a frame's share of it with each frame; the
 * least counts, since other programs of the machine only add to it.
 */
async function frames(work: (take: (show: (piece: string) => void) => Promise<void>) => Promise<void>) {
  const least: number[] = [];
  // 800 characters a second over 60 frames are 13.3, rounded to 13; the reply of 8000 then takes
  // 616 frames.
  const share = Math.round((DELTAS_A_SECOND * DELTA_CHARS) / 60);
  for (let round = 0; round < ROUNDS; round++) {
    await work(async (show) => {
      for (let at = 0, frame = 0; at < REPLY.length; at += share, frame++) {
        // A frame's 13 characters come as pieces of 4, 4, 4 and 1. The last is cut at the end of
        // the share, since the next frame starts there and would otherwise repeat three
        // characters.
        for (let piece = at; piece < Math.min(at + share, REPLY.length); piece += DELTA_CHARS)
          show(REPLY.slice(piece, Math.min(piece + DELTA_CHARS, at + share)));
        // Waiting here is what sets the pace of one share to a frame. The same frame of each round
        // is compared, and in the first round, with nothing to compare, Infinity lets any time
        // win.
        least[frame] = Math.min(least[frame] ?? Number.POSITIVE_INFINITY, await nextFrame());
      }
    });
  }
  return least;
}

let frameBegan = 0;

/** The first to be called in each frame, if it is started before anything else. */
function watchFrames(): void {
  // Requested again before anything else in the frame is run, which keeps it first in the next one
  // too. It goes on for as long as the page is open.
  requestAnimationFrame(watchFrames);
  frameBegan = performance.now();
}

/** Called last in the next frame. */
function nextFrame(): Promise<number> {
  // Requested after the pieces have been shown, so it runs behind the callbacks that they have
  // requested, and the difference covers those.
  return new Promise((resolve) => requestAnimationFrame(() => resolve(performance.now() - frameBegan)));
}
