// Asks the person: a question with buttons, or which files and folders of this computer. Each question is a small page
// in a window of its own, on a host that serves nothing else and that no other page can show or reach.

import { randomBytes } from 'node:crypto';
import { existsSync, statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute } from 'node:path';
import type { AppWindow, PathRequest, Question, ServedHost, WindowOptions } from '../host.ts';
import { makeFolder, places, viewFolder } from './folder-view.ts';

/**
 * The page, its script and its answers share this one origin, which is what 'self' stands for in
 * the policy sent with the files.
 */
const QUESTION_HOST = 'ask.lxask.localhost';
const SIZES = { question: { width: 520, height: 270 }, paths: { width: 780, height: 560 } };

/** What the page shows; it comes as JSON. */
type Asked =
  | { kind: 'question'; question: Question }
  | { kind: 'paths'; request: PathRequest; folder: string; name: string; places: ReturnType<typeof places> };

/**
 * `inOwnWords` is taken out of the object and passed around as a bare function, so an
 * implementation can't rely on `this`.
 */
interface Language {
  locale: string;
  /** Answers an English sentence in that language, or as it is. */
  inOwnWords(sentence: string): string;
}

/** What the page says by itself. */
const PAGE_WORDS = [
  'Folders above',
  'Places',
  'Kind of file',
  'Name',
  'New folder',
  'Name of the new folder',
  'Cancel',
  'This folder is empty',
  'Save',
  'Choose',
  'Choose this folder',
  'Replace',
  'There is a file with this name already.',
  "This name can't be used.",
];

/**
 * A question that still waits. `answer` settles its promise, and a second call changes nothing.
 */
interface Open {
  asked: Asked;
  answer: (value: unknown) => void;
}

/**
 * Each call of `ask` or `pickPaths` opens a window on an address with a random id. The page there
 * fetches its content and posts its answer through `answer`, which settles the promise that the
 * caller awaits.
 */
export class Questions {
  readonly host: ServedHost = { is: (name) => name === QUESTION_HOST, windowsOnly: true, partition: 'local' };
  readonly #origin: string;
  readonly #openWindow: (options: WindowOptions) => Promise<AppWindow>;
  readonly #language: Language;
  /**
   * Keyed by the id in the address. An entry lasts only as long as its question, after which that
   * address answers 404.
   */
  readonly #open = new Map<string, Open>();

  constructor(
    port: number,
    openWindow: (options: WindowOptions) => Promise<AppWindow>,
    language: Language = { locale: 'en', inOwnWords: (sentence) => sentence },
  ) {
    this.#language = language;
    this.#origin = `http://${QUESTION_HOST}:${port}`;
    this.#openWindow = openWindow;
  }

  async ask(over: AppWindow, question: Question): Promise<number> {
    const answer = await this.#ask(over, { kind: 'question', question });
    // The value comes from the page or is undefined when a window was closed. With two buttons, 1
    // is passed on, while 2, "1" or undefined give the standard one.
    const isButton = Number.isInteger(answer) && question.buttons[answer as number] !== undefined;
    return isButton ? (answer as number) : question.standard;
  }

  async pickPaths(over: AppWindow, request: PathRequest): Promise<string[]> {
    const begin = whereToBegin(request);
    const answer = await this.#ask(over, { kind: 'paths', request, ...begin, places: places() });
    // Closing a window gives undefined, which counts as picking nothing, like Cancel.
    if (!Array.isArray(answer)) return [];
    return answer.filter((path): path is string => typeof path === 'string' && isAbsolute(path));
  }

  /** Answers the questions' own pages. */
  async answer(request: Request): Promise<Response> {
    const url = new URL(request.url);
    // "/ab12/folder" gives the id "ab12" and the action "folder"; the part before the first slash
    // is skipped.
    const [, id = '', action = ''] = url.pathname.split('/');
    // Comes before the lookup, where "question.js" would be taken for the id of a question.
    const file = PAGE_FILES[url.pathname];
    if (file) return fileAnswer(file);
    const open = this.#open.get(id);
    if (!open) return new Response('This question is answered', { status: 404 });
    if (request.method === 'GET') {
      if (action === 'asked') return Response.json({ ...this.#said(open.asked), ...this.#pageWords() });
      if (action === 'folder') {
        const view = await viewFolder(url.searchParams.get('path') ?? homedir());
        const { inOwnWords } = this.#language;
        // Only the top can carry a name of our own, such as "Computer". The steps below are real
        // folder names and stay as they are.
        const [top, ...below] = view.way;
        const way = top ? [{ ...top, name: inOwnWords(top.name) }, ...below] : below;
        return Response.json({ ...view, way, problem: view.problem && inOwnWords(view.problem) });
      }
      // The bare address and any unknown action get the page itself.
      return fileAnswer('question.html');
    }
    const sent = (await request.json()) as Record<string, unknown>;
    if (action === 'answer') open.answer(sent.answer);
    // The page parses each reply as JSON, so there has to be a body even with nothing to tell.
    if (action !== 'folder') return Response.json(null);
    try {
      return Response.json({ path: await makeFolder(String(sent.parent), String(sent.name)) });
    } catch (error) {
      // `makeFolder` words its errors for the person, so the message can be translated and shown
      // in the picker.
      return Response.json({ problem: this.#language.inOwnWords((error as Error).message) });
    }
  }

  /**
   * Translates a copy and leaves the stored question alone. Buttons keep their order, so the
   * number sent back still fits the caller's list.
   */
  #said(asked: Asked): Asked {
    const { inOwnWords } = this.#language;
    const named = <One extends { name: string }>(all: One[] = []): One[] =>
      all.map((one) => ({ ...one, name: inOwnWords(one.name) }));
    if (asked.kind === 'question') {
      // The detail is translated line by line, so a line with only a path comes back unchanged
      // while the sentences around it are still found.
      const { message, detail, buttons } = asked.question;
      const question = {
        ...asked.question,
        message: inOwnWords(message),
        // An address in it is nothing to be translated.
        ...(detail && { detail: detail.split('\n').map(inOwnWords).join('\n') }),
        buttons: buttons.map(inOwnWords),
      };
      return { ...asked, question };
    }
    const { request } = asked;
    const ofRequest = { title: inOwnWords(request.title), filters: named(request.filters) };
    return { ...asked, request: { ...request, ...ofRequest }, places: named(asked.places) };
  }

  /** A language that has no words for the page reads English, from left to right. */
  #pageWords(): { words: Record<string, string>; language: string } {
    const { locale, inOwnWords } = this.#language;
    const words = Object.fromEntries(PAGE_WORDS.map((sentence) => [sentence, inOwnWords(sentence)]));
    // An unchanged "Cancel" is the sign that the language has no words for the page. "he-IL" with
    // its own word for it stays "he-IL" and is laid out from right to left.
    return { words, language: words.Cancel === 'Cancel' ? 'en' : locale };
  }

  async #ask(over: AppWindow, asked: Asked): Promise<unknown> {
    const id = randomBytes(12).toString('hex');
    const { promise, resolve } = Promise.withResolvers<unknown>();
    // Must be stored before the window opens, because the page asks for its content as soon as it
    // loads.
    this.#open.set(id, { asked, answer: resolve });
    const { partition } = over.contents;
    const url = `${this.#origin}/${id}`;
    let window: AppWindow | undefined;
    try {
      window = await this.#openWindow({ url, partition, over, ...SIZES[asked.kind] });
      // Closing either the question or the window it lies over ends the wait without an answer.
      const closings = [window, over].map(({ contents }) => contents.on('gone', () => resolve(undefined)));
      const answer = await promise;
      // The window below lives on, so its listener would otherwise stay behind after each
      // question.
      for (const off of closings) off();
      return answer;
    } finally {
      // Runs as well when the window fails to open; then there is none to close, but the id must
      // still go.
      this.#open.delete(id);
      window?.close();
    }
  }
}

/**
 * Requests are matched against these exact paths, so no part of an address ever becomes a file
 * name.
 */
const PAGE_FILES: Record<string, string> = { '/question.js': 'question.js', '/question.css': 'question.css' };
const TYPES: Record<string, string> = { html: 'text/html', js: 'text/javascript', css: 'text/css' };

async function fileAnswer(name: string): Promise<Response> {
  // Found beside this module, whatever folder the program was started in.
  return new Response(await readFile(new URL(name, import.meta.url), 'utf8'), {
    headers: {
      'content-type': `${TYPES[name.split('.')[1]!]}; charset=utf-8`,
      'cache-control': 'no-store',
      'content-security-policy': "default-src 'self'; frame-ancestors 'none'",
    },
  });
}

/** The folder to show first, and the proposed name when something is saved. */
function whereToBegin({ choose, start }: PathRequest): { folder: string; name: string } {
  // `statSync` throws for a path that isn't there, so existence is checked first.
  const isFolder = start !== undefined && existsSync(start) && statSync(start).isDirectory();
  if (start === undefined || isFolder) return { folder: start ?? homedir(), name: '' };
  // For "/a/new.html" the picker begins in "/a" if that exists, otherwise at home; when saving,
  // "new.html" is proposed either way.
  const folder = isAbsolute(start) && existsSync(dirname(start)) ? dirname(start) : homedir();
  return { folder, name: choose === 'save' ? basename(start) : '' };
}
