// What the editor asks while somebody writes: the next words, elements that would fit, boxes of a slide. A scripted writer
// answers, slowly enough to be watched.
import { randomUUID } from 'node:crypto';
import {
  type DocAutocompleteReply,
  SECTION_ID,
  WRITER_ROUTES,
  type WriterAsk,
} from '#shared/page/making/writer-ask.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import type { Person } from '../../accounts/people.ts';
import { type Area, signedIn, type World } from '../../serving/area.ts';
import { eventStream } from '../../serving/event-stream.ts';
import { refusal } from '../../serving/refusal.ts';
import { roleAt } from '../../sharing/shared-folders.ts';
import { type AiPace, WATCHABLE } from '../ai-routes.ts';
import { type WrittenPage, writeHere } from './scripted-writer.ts';

/**
 * Counted over all people together, not for each person.
 */
const MOST_CONTEXTS = 100;
const WORDS_AT_ONCE = 2;

/**
 * The routes share two collections that live in memory as long as the area does. The context route
 * stores a page and hands out its id; the stream and outcome routes need that id, so a page has to
 * be sent before anything is asked about it.
 */
export function writingArea({ workspaces, options }: World): Area {
  const pace = options.aiPace ?? WATCHABLE;
  /** Who has turned the suggestions off, by their ids. */
  const writesAlone = new Set<string>();
  const contexts = new Map<string, WrittenPage & { owner: string }>();
  /** Also where the person has no more of a workspace than this page, or the folder around it. */
  const mayWrite = (path: string, person: Person) => {
    const workspace = workspaces.find(({ slug }) => slug === path.split('/')[0]);
    // No role counts as `VIEWER`, so a person unknown to the path is refused.
    return workspace !== undefined && (roleAt(workspace, path, person) ?? 'VIEWER') !== 'VIEWER';
  };
  const contextOf = (id: unknown, person: Person) => {
    const found = contexts.get(String(id));
    // Somebody else's id gets the same answer as one that doesn't exist.
    return found?.owner === person.id ? found : undefined;
  };

  return {
    routes: {
      [`POST ${WRITER_ROUTES.context}`]: signedIn(async ({ person, json }) => {
        const { pagePath, kind, title, heading, doc } = await json();
        if (!mayWrite(textOf(pagePath), person)) return refusal(403, 'You can only read here');
        const contextId = randomUUID();
        const page = { kind: textOf(kind), title: textOf(title), heading: textOf(heading), doc: textOf(doc) };
        contexts.set(contextId, { ...page, owner: person.id });
        // A `Map` keeps the order of insertion, so the first key is the oldest page. One page
        // comes in at a time, so one removal keeps the limit; whoever asks about the removed one
        // hears `expired`.
        if (contexts.size > MOST_CONTEXTS) contexts.delete(contexts.keys().next().value!);
        return { contextId };
      }),
      [`POST ${WRITER_ROUTES.stream}`]: signedIn(async ({ person, json }) => {
        const { contextId, ...ask } = await json();
        const page = contextOf(contextId, person);
        const reply: DocAutocompleteReply = page
          ? writeHere(page, ask as WriterAsk)
          : { done: true, suggestion: '', reason: 'expired' };
        return streamed(reply, ask as WriterAsk, pace);
      }),
      [`POST ${WRITER_ROUTES.outcome}`]: signedIn(async ({ person, json }) => {
        const { contextId, section } = await json();
        return { ok: contextOf(contextId, person) !== undefined && SECTION_ID.test(textOf(section)) };
      }),
      [`GET ${WRITER_ROUTES.preference}`]: signedIn(({ person }) => ({
        enabled: !writesAlone.has(person.id),
        available: true,
      })),
      [`PUT ${WRITER_ROUTES.preference}`]: signedIn(async ({ person, json }) => {
        const { enabled } = await json();
        // Only a plain `false` turns the suggestions off; a missing or odd value turns them on.
        if (enabled === false) writesAlone.add(person.id);
        else writesAlone.delete(person.id);
        return { enabled: enabled !== false, available: true };
      }),
    },
  };
}

/** The answer word by word, and at last as a whole. */
function streamed(reply: DocAutocompleteReply, ask: WriterAsk, pace: AiPace): Response {
  const { suggestion = '', mode, rewrite } = reply;
  // Words keep the blanks before them, so joined pieces match the beginning of the suggestion
  // exactly.
  const words = suggestion.match(/\s*\S+/g) ?? [];
  // `pace` expects a request, so the instruction, or else the text before the caret, is put into
  // one as a message.
  const about: AiRequest = {
    callId: 'doc-autocomplete',
    messages: [{ role: 'user', content: ask.instruction ?? ask.before ?? '' }],
    context: {},
  };
  return eventStream<DocAutocompleteReply>(async (send) => {
    // A changed line is shown when it is whole.
    for (let at = 0; at < words.length && !rewrite; at += WORDS_AT_ONCE) {
      await pace(at / words.length, about);
      // Pieces grow from the start: four words send the first two, then the whole reply. The
      // length check keeps the full text from going out twice.
      const text = words.slice(0, at + WORDS_AT_ONCE).join('');
      if (text.length < suggestion.length) send({ text, mode });
    }
    send(reply);
  });
}

function textOf(value: unknown): string {
  // Anything but a string becomes '', so the writer's slicing and matching doesn't fail on it.
  return typeof value === 'string' ? value : '';
}
