// What this computer's own model says of a page that somebody has open: a name for it, how it reads, what to ask for next,
// and what to begin with on a blank one. It works in the background; writing goes first.

import { createHash } from 'node:crypto';
import { closeCutJson } from '#shared/device-ai/first-json.ts';
import { type DeviceCallId, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { isBlankPageText } from '#shared/documents/intelligence/outline-text.ts';
import {
  NAME_ROUTE,
  type NameAnswer,
  SUGGESTIONS_ROUTE,
  type SuggestionsAnswer,
} from '#shared/documents/intelligence/routes.ts';
import { enoughToName, finishedTitle } from '#shared/documents/naming.ts';
import { climbs } from '#shared/files/drive-path.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { PageContext } from '../../local-api/reading/page-context.ts';
import { type ReadItem, readNextStep, readSemanticCheck } from '../../page-writing/intelligence/items.ts';
import {
  buildPageIntelligenceRequest,
  type JobMaterial,
  type ModelRequest,
  type PageIntelligenceJob,
} from '../../page-writing/intelligence/job-request.ts';
import { buildNameRequest, cleanPageName } from '../../page-writing/intelligence/page-name.ts';
import { type CleanReading, cleanReading } from '../../page-writing/intelligence/page-reading.ts';
import { AskFailure, askModel } from '../jobs/ask-model.ts';
import type { DeviceRouteContext } from '../registry.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';

type Body = Record<string, unknown>;
type Asked = Pick<DeviceRouteContext, 'owner' | 'signal'>;

/**
 * Counted without whitespace, so a page of spaced-out words needs 80 visible characters before
 * "look" or "next-step" is asked.
 */
const TEXT_MIN = 80;
const FIT_ATTEMPTS = 3;
/**
 * With three attempts, a text of 10,000 characters is shown whole, then as 6,000 and last as
 * 3,600; a third refusal for length ends the asking.
 */
const FIT_KEEP = 0.6;
const MOST_SIBLINGS = 500;
const MOST_ASKS = 3;

/**
 * The satisfies clause checks each callId against the routing manifest's ids and still leaves the
 * keys literal, so that JobId below is the union of the three names and not just string.
 */
const JOBS = {
  look: { id: 'look', prompt: 'page-intelligence/look', callId: 'page-intelligence.look', keyedBy: ['slide'] },
  'next-step': {
    id: 'next-step',
    prompt: 'page-intelligence/next-step',
    callId: 'page-intelligence.next-step',
    keyedBy: ['fixed', 'slide'],
  },
  start: {
    id: 'start',
    prompt: 'page-intelligence/start',
    callId: 'page-intelligence.start',
    keyedBy: ['fixed'],
  },
} satisfies Record<string, PageIntelligenceJob & { callId: DeviceCallId }>;
type JobId = keyof typeof JOBS;

/**
 * Both routes answer 200 even when nothing came of it: a denied path, an empty page or a failed
 * model is told by the body. Only an error thrown out of the classifier rejects the call.
 */
export function classifyRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const classify = new DeviceClassify(tools);
  const answered = async (answer: Promise<unknown>) => ({ status: 200, body: JSON.stringify(await answer) });
  return {
    [NAME_ROUTE]: (body: Body, context: DeviceRouteContext) => answered(classify.name(body, context)),
    [SUGGESTIONS_ROUTE]: (body: Body, context: DeviceRouteContext) =>
      answered(classify.suggestions(body, context)),
  };
}

export class DeviceClassify {
  readonly #tools: DeviceTaskTools;

  constructor(tools: DeviceTaskTools) {
    this.#tools = tools;
  }

  /**
   * Checks run from cheap to dear: the path, then whether there is enough to go by, then the title
   * as it stands, then the model, and the folder is listed last. The name is checked against its
   * neighbours here, but nothing is renamed.
   */
  async name(body: Body, asked: Asked): Promise<NameAnswer> {
    const reading = cleanReading(body);
    const { pagePath, kind, text, title } = reading;
    const isFolder = body.target === 'folder';
    const segments = pagePath.split('/');
    const isDenied = !pagePath || climbs(pagePath);
    // A folder is named through the index.html that heads it, and needs something above it:
    // "a/b/index.html" has three segments and may be named, "a/index.html" has two and is denied.
    if (isDenied || (isFolder && (segments.at(-1) !== 'index.html' || segments.length < 3)))
      return { reason: 'denied' };
    if (!enoughToName(kind, text, title)) return { reason: 'empty' };

    // A title that is already finished spares the model. If cleaning leaves nothing of it, the
    // model is asked after all.
    let base = finishedTitle(title) ? cleanPageName(title) : undefined;
    if (!base) {
      // No schema is passed, so the answer is plain text, and a cut-off one is judged by its first
      // line in #ask.
      const answer = await this.#ask('page-intelligence.name', reading, asked, (shown) =>
        buildNameRequest({ ...body, text: shown }, this.#options('page-intelligence.name')),
      );
      base = answer === null ? undefined : cleanPageName(answer);
    }
    if (!base) return { reason: 'failed' };
    const extension = isFolder ? '' : '.html';
    const taken = await this.#siblings(segments, isFolder, asked.owner);
    // The number goes into the name alone: if "Report.html" is taken, the name is "Report
    // (2).html" and the title stays "Report".
    return { name: uniqueName(base, extension, taken), title: base };
  }

  async suggestions(body: Body, asked: Asked): Promise<SuggestionsAnswer> {
    // One job is done per call. A list of two, an empty list or no list at all counts as "look".
    const wanted = Array.isArray(body.jobs) && body.jobs.length === 1 ? String(body.jobs[0]) : 'look';
    // An unknown job name also falls back to "look", which makes the index into JOBS below valid.
    const id: JobId = wanted === 'next-step' || wanted === 'start' ? wanted : 'look';
    const reading = cleanReading(body);
    const { pagePath, text } = reading;
    if (!pagePath || climbs(pagePath)) return { suggestions: [], jobs: {}, reason: 'denied' };
    const isBlank = isBlankPageText(text);
    // "start" is exempt, since it is meant for a page with nothing on it.
    const isShort = id !== 'start' && text.replace(/\s/g, '').length < TEXT_MIN;
    // Blankness has to match the job: "start" on a written page is refused just as "look" on a
    // blank one is. Both sides are booleans, so the inequality covers the two cases at once.
    if (isBlank !== (id === 'start') || isShort) return { suggestions: [], jobs: {}, reason: 'empty' };

    const reader = this.#tools.pageContext(asked.owner, pagePath);
    const material: JobMaterial = {};
    // Material is gathered for the job that needs it, so "look" reads no other file.
    if (id === 'start') material.folder = { text: await folderText(pagePath, reader) };
    if (id === 'next-step')
      material.sources = await sourcesText(`${reading.title}\n${text.slice(0, 400)}`, reader);
    // Null for anything but a deck with slides. The schema then has no scope field, and the same
    // null goes to the readers below, so the form and its reading agree.
    const deck = reading.kind === 'deck' && reading.slides ? { slides: reading.slides } : null;
    const schema = id === 'look' ? lookAnswerSchema(deck !== null) : askListSchema(MOST_ASKS, deck !== null);
    // When the page is too long, the callback runs again with a shorter text. The material stays
    // as it is, so shortening takes from the page alone.
    const answer = await this.#ask(
      JOBS[id].callId,
      reading,
      asked,
      (shown) =>
        buildPageIntelligenceRequest(
          JOBS[id],
          { ...reading, text: shown },
          this.#options(JOBS[id].callId),
          material,
        ),
      schema,
    );
    // The job is marked as failed and no reason is given; a reason is for calls that were turned
    // down before the model was asked, and those leave jobs empty.
    if (answer === null) return { suggestions: [], jobs: { [id]: 'failed' } };
    // "next-step" and "start" share one reader, which is given the id to tell them apart; what
    // "look" finds is labelled here.
    const items: ReadItem[] =
      id === 'look'
        ? readSemanticCheck(answer, undefined, deck).map((item) => ({ ...item, job: 'look' }))
        : readNextStep(answer, reading.fixed, MOST_ASKS, deck, id);
    return {
      suggestions: items.map((item) => ({ id: suggestionId(id, pagePath, item), ...item })),
      jobs: { [id]: 'ok' },
    };
  }

  /** Null when the model gave no answer. A page that is too long is shown without its end. */
  async #ask(
    callId: DeviceCallId,
    { pagePath, text }: CleanReading,
    { owner, signal }: Asked,
    build: (text: string) => ModelRequest,
    schema?: object,
  ): Promise<string | null> {
    const { log } = this.#tools;
    // Taken once before the loop, so the logged time covers all attempts together.
    const began = Date.now();
    let shown = text;
    // The loop has no condition of its own: each pass returns, throws or continues, and it can
    // continue twice at most.
    for (let attempt = 1; ; attempt++) {
      // Built anew on each pass, because the page's text is inside the messages.
      const { system, messages, maxTokens, temperature } = build(shown);
      try {
        // The key joins the call with the first segment of the path, so pages under one top-level
        // folder share it for the same call. Just the first message is sent as the task.
        const answer = await askModel(this.#tools, {
          role: 'classify',
          key: `${callId} ${pagePath.split('/')[0]}`,
          priority: 'bg',
          owner,
          signal,
          system,
          task: messages[0]!.content,
          maxTokens,
          temperature,
          schema,
        });
        log.info(`[ai-device] ${callId} status=ok chars=${answer.length} ms=${Date.now() - began}`);
        return answer;
      } catch (error) {
        // Failures of the asking become null or a partial answer below; anything else is passed on
        // to the caller.
        if (!(error instanceof AskFailure)) throw error;
        if (error.code === 'too_large' && attempt < FIT_ATTEMPTS) {
          // The cut is from the end, so the title and beginning of the page survive longest.
          shown = shown.slice(0, Math.floor(shown.length * FIT_KEEP));
          continue;
        }
        // Failures may carry the text written so far. With a schema the cut JSON is closed.
        // Without one, the first line counts if a line break follows it: "Harbour log\nIt te"
        // gives "Harbour log", while "Harbour lo" gives null, since the line itself may be cut.
        log.info(`[ai-device] ${callId} status=${error.code} ms=${Date.now() - began}`);
        // Whoever has said all that was asked for, and then more, has answered; so has who told of one thing and more.
        return (schema ? closeCutJson(error.text) : /^\s*\S.*(?=\n)/.exec(error.text)?.[0]) || null;
      }
    }
  }

  /**
   * The request builders get their prompts and limits through this, so the routing manifest
   * decides the device settings for each call.
   */
  #options(callId: DeviceCallId) {
    const { prompts } = this.#tools;
    return {
      prompt: (name: string, vars?: Body) => prompts.build(name, vars),
      route: routingManifest.calls[callId].device,
    };
  }

  /** The names beside the page, or beside the folder that it heads. */
  async #siblings(segments: readonly string[], isFolder: boolean, owner: number): Promise<string[]> {
    // For the page "a/b/c.html" the folder is "a/b" and its own name "c.html". For the folder
    // headed by "a/b/index.html" the folder is "a" and its own name "b".
    const folder = segments.slice(0, isFolder ? -2 : -1);
    const own = segments[folder.length];
    // At the top level the prefix is empty, with no lone slash.
    const prefix = folder.length > 0 ? `${folder.join('/')}/` : '';
    try {
      const reader = this.#tools.pageContext(owner, segments.join('/'));
      const files = (await reader?.listFiles(prefix, MOST_SIBLINGS)) ?? [];
      // A file further down counts under the first segment after the prefix: beside "a/b", the
      // file "a/c/x.html" gives "c". That is how folders get into the list.
      const names = files.map(({ path }) => path.split('/')[folder.length] ?? '');
      // Many files can share one folder name, hence the set. The page's own name is left out, so
      // it can keep the name it has and does not become "(2)" beside itself.
      return [...new Set(names)].filter((name) => name && name !== own);
    } catch (error) {
      // Naming goes on without the list, as if no name were taken. The log gets the kind of error
      // and not its message.
      this.#tools.log.warn(
        `[ai-device] name siblings unreadable ${error instanceof Error ? error.name : 'error'}`,
      );
      return [];
    }
  }
}

/** The first that is free: "Report.html", "Report (2).html" and so on. */
export function uniqueName(base: string, extension: string, taken: readonly string[]): string {
  // Compared without regard to case, so "report.html" also blocks "Report.html".
  const known = new Set(taken.map((name) => name.toLowerCase()));
  const isFree = (name: string) => !known.has(name.toLowerCase());
  if (isFree(base + extension)) return base + extension;
  // Tries 2 to 999. If all of those are taken, the plain name is returned although it is not free,
  // so a caller must not rely on uniqueness there.
  for (let n = 2; n < 1000; n++) if (isFree(`${base} (${n})${extension}`)) return `${base} (${n})${extension}`;
  return base + extension;
}

/**
 * With equal lower and upper bounds the model has to give exactly this many asks. A scope is
 * demanded for decks and is not allowed elsewhere.
 */
export function askListSchema(count: number, hasScope: boolean): object {
  const text = { type: 'string' };
  return {
    type: 'array',
    minItems: count,
    maxItems: count,
    items: {
      type: 'object',
      properties: hasScope ? { ask: text, scope: text } : { ask: text },
      required: hasScope ? ['ask', 'scope'] : ['ask'],
      additionalProperties: false,
    },
  };
}

/**
 * There is no lower bound on the findings, so an empty list is a proper answer for a page with
 * nothing to remark on. Spreading false adds no property, which leaves scope out for anything but
 * a deck.
 */
function lookAnswerSchema(hasScope: boolean): object {
  const text = (maxLength: number) => ({ type: 'string', maxLength });
  return {
    type: 'array',
    maxItems: 3,
    items: {
      type: 'object',
      properties: {
        title: text(100),
        severity: { enum: ['high', 'medium', 'low'] },
        detail: text(300),
        spots: { type: 'array', items: text(200), maxItems: 2 },
        ...(hasScope && { scope: text(12) }),
      },
      required: ['title', 'severity', 'detail', 'spots', ...(hasScope ? ['scope'] : [])],
      additionalProperties: false,
    },
  };
}

/** What stands beside a page that is still blank. */
export async function folderText(pagePath: string, reader: PageContext | null): Promise<string> {
  const segments = pagePath.split('/').filter(Boolean);
  // "a/b/c.html" gives "b". With two segments, as in "a/c.html", the page counts as standing at
  // the top level.
  const folder = segments.length > 2 ? segments.at(-2)! : "(the workspace's top level)";
  // A lookup that fails or has no reader gives nothing, so the page can still get its beginnings.
  const nearby = await reader?.nearby(pagePath, { limit: 1, openingChars: 240, openings: 1 }).catch(() => null);
  // Pages found anywhere but in the folder are not used, since the text below speaks of this
  // folder.
  const newest = nearby?.where === 'folder' ? nearby.pages[0] : undefined;
  if (!newest) return `FOLDER: ${folder}\nMOST RECENT FILE IN THE FOLDER: (none — this is the first page here)`;
  // Folded to one line, so that the opening cannot add lines to the labelled list below.
  const opening = oneLine(newest.opening ?? '').slice(0, 240);
  return [
    `FOLDER: ${folder}`,
    'MOST RECENT FILE IN THE FOLDER',
    `File name: ${newest.path.split('/').at(-1)}`,
    `Title: ${newest.title || '(none)'}`,
    `Description: ${opening || '(none)'}`,
  ].join('\n');
}

/** What the person's other files say about the same. */
export async function sourcesText(query: string, reader: PageContext | null): Promise<string> {
  // Sources are an extra: a failed search leaves them empty and the job goes on.
  const hits = (await reader?.search(query, { scope: 'workspace', limit: 4 }).catch(() => [])) ?? [];
  return hits
    .map(({ path, text }) => {
      // "notes/Pier.HTML" is shown as "Pier". The whole path stands in when its last segment is
      // empty.
      const name = (path.split('/').at(-1) || path).replace(/\.html?$/i, '');
      return `[source: ${name}] ${oneLine(text).slice(0, 300)}`;
    })
    .join('\n');
}

/** The same for the same proposal, so that one that was put away stays away. */
function suggestionId(job: string, pagePath: string, { title }: ReadItem): string {
  // Job, path and title decide the id; a different detail or severity does not change it. A new
  // title or a moved page does. The 24 hex digits are the first 96 bits of the hash.
  return createHash('sha256').update(`${job}\n${pagePath}\n${title}`).digest('hex').slice(0, 24);
}
