// Writes the words of something new with this computer's own model: the outline of a document, its sections, the slides of a
// deck, the words of a web page, a quiz or a form, a script to be read aloud, and what a picture shows. The model writes no
// markup; whoever asked lays the words out.
import { DEVICE_AUDIO_PATHS } from '#shared/device-ai/device-request.ts';
import { closeCutJson, firstJson } from '#shared/device-ai/first-json.ts';
import { type DeviceCallId, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { type CaptureSpec, cleanCapturePage } from '#shared/device-ai/words/capture-page.ts';
import { line, prose } from '#shared/device-ai/words/clean-text.ts';
import { cleanSectionBlocks, type SectionBlock } from '#shared/device-ai/words/section-blocks.ts';
import { cleanWebPage, type WebPageWords } from '#shared/device-ai/words/web-page.ts';
import type { StartOutline } from '#shared/page/making/writer-ask.ts';
import { listIn, objectIn } from '#shared/values/given.ts';
import { outlineStartInput, readStartOutline } from '../../page-writing/intelligence/start-outline.ts';
import { type JobResult, runJob } from '../jobs/run-job.ts';
import type { DeviceRouteContext } from '../registry.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import { cleanPlan, planText } from './create-plan.ts';
import {
  AUDIO_SCHEMA,
  CAPTURE_SCHEMA,
  OUTLINE_START_SCHEMA,
  PICTURE_SCHEMA,
  SECTION_SCHEMA,
  slidesSchema,
  WEB_PAGE_SCHEMA,
} from './create-schemas.ts';

type Body = Record<string, unknown>;
type Asked = Pick<DeviceRouteContext, 'owner' | 'signal'>;

/**
 * A job can set its own number; the outline makes do with one.
 */
const MOST_ATTEMPTS = 2;
/**
 * In characters, counted as the answer comes in; ask() cancels the job once it is exceeded.
 */
const ANSWER_MAX = 60_000;
const REQUEST_MAX = 2000;

/** A document's words begin with an outline; so do a deck's. */
const OUTLINED_KINDS = ['doc', 'document', 'deck', 'presentation'];
export const DEVICE_PICTURE_PLACES = ['picture', 'banner', 'square', 'tall', 'background'] as const;

/**
 * The cover has the subtitle or no text, a content slide up to five texts, and the closing slide
 * at most one.
 */
export interface SlideWords {
  role: 'cover' | 'content' | 'closing';
  title: string;
  /** Of the cover. */
  kicker?: string;
  texts: string[];
}

export interface PicturePrompt {
  /** For the picture engine, in English. */
  prompt: string;
  alt: string;
  /** The request names what must not be drawn. */
  refused: boolean;
}

export interface AudioScript {
  title: string;
  lang: string;
  /** Lines that begin with a speaker's name and a colon; pauses stand in square brackets. */
  script: string;
  voices: { name: string; voice: string }[];
}

/**
 * What #write needs to know of a job. The prompt makes the system text, and the call picks the
 * token limit and temperature from the routing manifest.
 */
interface CreateJob {
  /** In the log. */
  name: string;
  call: DeviceCallId;
  prompt: string;
  /** What stays from one task to the next. */
  stable?: string;
  task: string;
  schema: object;
  attempts?: number;
}

/**
 * Most of these answer 200 with an empty result when nothing was written. The audio script
 * differs: null becomes a 503, so its caller must look at the status.
 */
export function createRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const create = new DeviceCreate(tools);
  const answered = async (answer: Promise<unknown>) => ({ status: 200, body: JSON.stringify(await answer) });
  return {
    '/ai/doc-autocomplete/outline-start': (body, context) => answered(create.outlineStart(body, context)),
    '/ai/create/doc-section': (body, context) => answered(create.docSection(body, context)),
    '/ai/create/capture-page': (body, context) => answered(create.capturePage(body, context)),
    '/ai/create/web-page': (body, context) => answered(create.webPage(body, context)),
    '/ai/create/deck-slides': (body, context) => answered(create.deckSlides(body, context)),
    [DEVICE_AUDIO_PATHS.script]: async (body: Body, context: DeviceRouteContext) => {
      const script = await create.audioScript(body, context);
      return script
        ? { status: 200, body: JSON.stringify(script) }
        : { status: 503, body: JSON.stringify({ unavailable: 'busy' }) };
    },
  };
}

export class DeviceCreate {
  /**
   * Narrower than the whole set of tools, so a caller needs to supply just these four.
   */
  readonly #tools: Pick<DeviceTaskTools, 'manager' | 'pool' | 'prompts' | 'log'>;

  constructor(tools: Pick<DeviceTaskTools, 'manager' | 'pool' | 'prompts' | 'log'>) {
    this.#tools = tools;
  }

  async outlineStart(body: Body, asked: Asked): Promise<{ outline: StartOutline | null }> {
    const request = textIn(body.request);
    const kind = textIn(body.kind);
    // The kind has to match exactly, in lower case; other kinds get no outline and cost no call to
    // the model.
    if (!request || !OUTLINED_KINDS.includes(kind)) return { outline: null };
    // A single attempt, but a cut-off answer is still closed and read by #write, so an outline
    // with its first sections whole is not lost.
    const outline = await this.#write(
      {
        name: 'outline',
        call: 'autocomplete.outline-start',
        prompt: 'autocomplete/outline-start',
        task: outlineStartInput(request, kind, textIn(body.language) || 'en'),
        attempts: 1,
        schema: OUTLINE_START_SCHEMA,
      },
      asked,
      (answer) => readStartOutline(answer) ?? null,
      ({ sections }) => sections.length,
    );
    return { outline };
  }

  /**
   * Called once for each section. The plan goes into the stable part, equal for all sections of
   * one document, and only the small task names the section to write.
   */
  async docSection(body: Body, asked: Asked): Promise<{ blocks: SectionBlock[] }> {
    const plan = cleanPlan(body.outline);
    // The index counts the sections left after cleaning. Anything that is not an integer becomes
    // -1, which like an index past the end finds no section.
    const section = plan?.sections[Number.isInteger(body.index) ? (body.index as number) : -1];
    if (!plan || !section) return { blocks: [] };
    const { title, holds } = section;
    // Counted from one, to match the numbering in the plan's text: index 1 is asked for as section
    // 2.
    const number = plan.sections.indexOf(section) + 1;
    const blocks = await this.#write(
      {
        name: 'doc-section',
        call: 'create.doc-section',
        prompt: 'create/doc-section',
        stable: planText(body.request, plan),
        schema: SECTION_SCHEMA,
        task: [
          ...[`<write section="${number}" of="${plan.sections.length}">`, title],
          ...(holds ? [holds] : []),
          '</write>',
        ].join('\n'),
      },
      asked,
      (answer) => someOf(cleanSectionBlocks(objectIn(firstJson(answer)).blocks)),
      (written) => written.length,
    );
    return { blocks: blocks ?? [] };
  }

  async capturePage(body: Body, asked: Asked): Promise<{ page: CaptureSpec | null }> {
    const request = textIn(body.request);
    if (!request) return { page: null };
    // Used twice: to tell an empty quiz or form, and for the number of items in the log.
    const count = ({ questions, fields }: CaptureSpec) => questions.length + fields.length;
    const page = await this.#write(
      {
        name: 'capture-page',
        call: 'create.capture-page',
        prompt: 'create/capture-page',
        task: requestText(request, body.language),
        schema: CAPTURE_SCHEMA,
      },
      asked,
      (answer) => {
        const read = firstJson(answer);
        // No JSON was found, so null asks for another attempt. Without this check an unreadable
        // answer would be cleaned into a page.
        if (read === undefined) return null;
        const spec = cleanCapturePage(read);
        // A quiz without questions and a form without fields are of no use.
        return (spec.kind !== 'quiz' && spec.kind !== 'form') || count(spec) > 0 ? spec : null;
      },
      count,
    );
    return { page };
  }

  async webPage(body: Body, asked: Asked): Promise<{ page: WebPageWords | null }> {
    const request = textIn(body.request);
    if (!request) return { page: null };
    // The title is cleaned to one line before it goes between tags in the task; if nothing is left
    // of it, the tag is left out.
    const page = await this.#write(
      {
        name: 'web-page',
        call: 'create.web-page',
        prompt: 'create/web-page',
        task: requestText(request, body.language, line(body.title, 120)),
        schema: WEB_PAGE_SCHEMA,
      },
      asked,
      (answer) => cleanWebPage(firstJson(answer)),
      ({ sections }) => sections.length,
    );
    return { page };
  }

  async deckSlides(body: Body, asked: Asked): Promise<{ slides: SlideWords[] }> {
    const plan = cleanPlan(body.outline);
    if (!plan) return { slides: [] };
    // Titles, subtitle and kicker come from the plan and not from the model, which supplies the
    // texts of the slides and the closing.
    const { title, subtitle, kicker, sections } = plan;
    const slides = await this.#write(
      {
        name: 'deck-slides',
        call: 'create.deck-slides',
        prompt: 'create/deck-slides',
        stable: planText(body.request, plan),
        task: `<write slides="${sections.length}"/>`,
        schema: slidesSchema(sections.length),
      },
      asked,
      (answer): SlideWords[] | null => {
        const words = objectIn(firstJson(answer));
        const written = listIn(words.slides);
        // Without a single slide the answer counts as unread and is asked for again. Fewer slides
        // than sections are accepted.
        if (written.length === 0) return null;
        const closing = objectIn(words.closing);
        const last = line(closing.title, 120);
        // Matched by position: slides beyond the plan are ignored, and a section without one keeps
        // its title with no texts. Two sections give three slides, or four when the closing has a
        // title.
        return [
          { role: 'cover', title, ...(kicker && { kicker }), texts: subtitle ? [subtitle] : [] },
          ...sections.map((section, i) => ({
            role: 'content' as const,
            title: section.title,
            texts: slideTexts(listIn(objectIn(written[i]).texts)),
          })),
          ...(last ? [{ role: 'closing' as const, title: last, texts: slideTexts([closing.text]) }] : []),
        ];
      },
      (made) => made.length,
    );
    return { slides: slides ?? [] };
  }

  /** Null when the model gave none. */
  async picturePrompt(body: Body, asked: Asked): Promise<PicturePrompt | null> {
    // Folded to one line, since it goes between tags that stand on one line.
    const request = line(body.request, 1200);
    if (!request) return null;
    // Kinds and places that are not known become "any" and "picture" and do not fail the request.
    const kind = body.kind === 'photo' || body.kind === 'illustration' ? body.kind : 'any';
    const place = DEVICE_PICTURE_PLACES.find((known) => known === body.place) ?? 'picture';
    return this.#write(
      {
        name: 'picture-prompt',
        call: 'image-gen.prompt',
        prompt: 'image-gen/prompt',
        task: [
          ...[`<request>${request}</request>`, `<kind>${kind}</kind>`, `<place>${place}</place>`],
          `<page>${line(body.page, 160)}</page>`,
          `<language>${line(body.language, 12) || 'en'}</language>`,
        ].join('\n'),
        schema: PICTURE_SCHEMA,
      },
      asked,
      (answer) => {
        const { refuse, prompt, alt } = objectIn(firstJson(answer));
        // A refusal is a result and not null, so #write stops here and does not press the model a
        // second time.
        if (refuse) return { prompt: '', alt: '', refused: true };
        // Fewer than eight words say too little to draw from; null leads to another attempt.
        if (typeof prompt !== 'string' || prompt.trim().split(/\s+/).length < 8) return null;
        return { prompt: line(prompt, 1200), alt: line(alt, 200), refused: false };
      },
      ({ refused }) => (refused ? 0 : 1),
    );
  }

  /** Null when the model gave none. */
  async audioScript(body: Body, asked: Asked): Promise<AudioScript | null> {
    const request = textIn(body.request);
    if (!request) return null;
    // The page is optional background and is cut at 6,000 characters. If nothing is left, its tags
    // are left out too.
    const page = prose(typeof body.page === 'string' ? body.page : '', 6000);
    const lang = line(body.lang, 12) || 'en';
    return this.#write(
      {
        name: 'audio-script',
        call: 'audio.script',
        prompt: 'audio/script',
        schema: AUDIO_SCHEMA,
        task: `${page ? `<page>\n${page}\n</page>\n` : ''}${requestText(request, lang)}`,
      },
      asked,
      (answer) => {
        const read = objectIn(firstJson(answer));
        const script = prose(read.script, 20_000);
        // The script is the one part that cannot be missing. A title or voices may come out empty.
        if (!script) return null;
        const voices = listIn(read.voices)
          .map(objectIn)
          .map(({ name, voice }) => ({ name: line(name, 40), voice: line(voice, 10) }))
          .filter(({ name }) => name);
        // The model may name the language it wrote in; if it names none, the one asked for stands.
        return { title: line(read.title, 120), lang: line(read.lang, 12) || lang, script, voices };
      },
      ({ voices }) => voices.length,
    );
  }

  /** One job. Its answer is empty when the model is busy. */
  async ask(
    system: string,
    { stable = '', task, schema, call }: Pick<CreateJob, 'stable' | 'task' | 'schema' | 'call'>,
    { owner, signal }: Asked,
  ): Promise<{ answer: string; done: JobResult }> {
    // Takes a session, sets its texts, runs the job and collects the pieces. It does not judge the
    // answer: the caller has to look at done, since text may be there after a failure too.
    const { manager, pool, prompts } = this.#tools;
    const { maxTokens, temperature } = routingManifest.calls[call].device;
    const variant = prompts.variantOf(system);
    const session = await pool.get({ role: 'create', variant, key: 'create', priority: 'fg', owner });
    if (!session) return { answer: '', done: { rejected: 'busy' } };
    // Both texts are set before the job runs, and their revisions go with it. The window is
    // emptied here because these jobs put all that changes into the task.
    const rev = { stable: pool.set(session, 'stable', stable), window: pool.set(session, 'window', '') };
    let answer = '';
    const done = await runJob(
      manager,
      session,
      { rev, task, maxTokens, temperature, schema },
      (piece, cancel) => {
        answer += piece;
        // The piece that passes the limit is still kept, so the answer can be somewhat longer than
        // 60,000 characters.
        if (answer.length > ANSWER_MAX) cancel();
      },
      signal,
      () => {
        // What was collected is dropped when the job calls this, so that later pieces are not
        // joined to earlier ones.
        answer = '';
      },
    );
    // A rejected job gives its claim on the session back here; one that ran does not go through
    // this.
    if ('rejected' in done) pool.unclaim(session);
    return { answer, done };
  }

  /** Asks until an answer can be read, twice at most. What was whole in one that was cut off is better than nothing. */
  async #write<Written>(
    job: CreateJob,
    asked: Asked,
    read: (answer: string) => Written | null,
    count: (written: Written) => number,
  ): Promise<Written | null> {
    const began = Date.now();
    // Built once, so both attempts use the same system text.
    const system = this.#tools.prompts.build(job.prompt);
    let written: Written | null = null;
    // Kept apart from written, so that a rescued part does not end the loop and a whole answer can
    // still replace it.
    let begun: Written | null = null;
    // Stands in the log when the signal was aborted before the first attempt, as no reply ever
    // replaced it.
    let done: JobResult = { rejected: 'busy' };
    // Stops at the first answer that could be read. A reader must return null for "not good
    // enough", because this tests for truth and an empty list would pass.
    for (let attempt = 0; attempt < (job.attempts ?? MOST_ATTEMPTS) && !written; attempt++) {
      if (asked.signal.aborted) break;
      const reply = await this.ask(system, job, asked);
      done = reply.done;
      // A rejection or failure uses up an attempt as well, and its text is not read.
      if ('rejected' in done || done.status !== 'ok') continue;
      written = read(reply.answer);
      // Tried just for a cut answer that could not be read as it was. If the second cut yields
      // nothing, the part from the first is kept.
      if (!written && done.cut) begun = read(closeCutJson(reply.answer)) ?? begun;
    }
    // Cut, then whole: the whole answer wins. Cut, then rejected: the part rescued from the first
    // attempt is returned.
    written ??= begun;
    // Status and token counts are those of the last attempt, while the time covers all of them. A
    // rescued part can therefore be logged with items beside a rejected status.
    const usage = 'rejected' in done ? undefined : done.usage;
    this.#tools.log.info(
      `[create-device] ${job.name} status=${'rejected' in done ? `rejected:${done.rejected}` : done.status}` +
        ` read=${usage?.readTokens ?? 0} write=${usage?.writeTokens ?? 0}` +
        ` items=${written ? count(written) : 0} ms=${Date.now() - began}`,
    );
    return written;
  }
}

/**
 * The request comes first and the language last. The request is cut at 2,000 characters, and the
 * language is "en" when none is given.
 */
function requestText(request: string, language: unknown, title = ''): string {
  return [
    ...['<request>', request.slice(0, REQUEST_MAX), '</request>'],
    ...(title ? [`<title>${title}</title>`] : []),
    `<language>${line(language, 12) || 'en'}</language>`,
  ].join('\n');
}

function slideTexts(texts: unknown[]): string[] {
  return texts
    .map((text) => line(text, 300))
    .filter(Boolean)
    .slice(0, 5);
}

function textIn(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

/**
 * Turns an empty list into null, which #write takes as a reason to ask again; an empty array would
 * count as written.
 */
function someOf<Item>(items: Item[]): Item[] | null {
  return items.length > 0 ? items : null;
}
