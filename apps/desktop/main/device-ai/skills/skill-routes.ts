// What the tools of documents and drawings ask this computer's own model: mistakes, meanings, translations, lines between
// shapes. Each answers as the service does. While the model is busy it says so, and the tool asks again.
import { type DeviceCallId, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { translateRuns } from '../chat/conversation.ts';
import { AskFailure, askModel, wholeEntries } from '../jobs/ask-model.ts';
import type { DeviceRouteContext, DeviceRouteHandler } from '../registry.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import { readDefinition } from './define.ts';
import { cleanShapes, nextInput, readLinks, readNext } from './diagram.ts';
import { proofInput, readIssues } from './proofread.ts';
import { DEFINITION, ISSUES, LINKS, NEXT, TRANSLATIONS } from './skill-schemas.ts';
import { readTranslations, segmentsText, type TranslatedSegment, translateInput } from './translate.ts';

const RUN_CHARS = 1500;
const MOST_LETTERS = 1000;

type Ask = (callId: DeviceCallId, prompt: string, task: string, schema: object) => Promise<string>;

/**
 * Each route gives only its own work. `route` hands it an `ask` bound to the request's owner and
 * signal, and turns what it returns into a JSON body with status 200.
 */
export function skillRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const route =
    (answer: (body: Record<string, unknown>, ask: Ask) => Promise<unknown>): DeviceRouteHandler =>
    async (body, context) => {
      try {
        return { status: 200, body: JSON.stringify(await answer(body, askerFor(tools, context))) };
      } catch (error) {
        // Only a failed ask becomes an answer. Other errors go on to the caller, so a bug doesn't
        // pass for a model that is unavailable.
        if (!(error instanceof AskFailure)) throw error;
        // Busy and cancelled give 503, all other failures 502; the body names the code in both
        // cases.
        const isBusy = error.code === 'busy' || error.code === 'cancelled';
        return { status: isBusy ? 503 : 502, body: JSON.stringify({ unavailable: error.code }) };
      }
    };

  return {
    '/ai/doc-tools/proofread': route(async ({ blocks }, ask) => {
      const { text, kept } = proofInput(blocks);
      // Without a usable paragraph the model isn't asked at all.
      if (!kept.length) return { issues: [] };
      // A failure goes to `wholeEntries` first, so that issues completed before a long answer was
      // cut off still count.
      const reply = await ask('doc.proofread', 'doc-tools/proofread', text, ISSUES).catch(wholeEntries);
      return { issues: readIssues(reply, kept) };
    }),

    '/ai/doc-tools/define': route(async ({ word, sentence, lang }, ask) => {
      const asked = textOf(word);
      if (!asked) return { word: '', entries: [], synonyms: [] };
      const task = [
        `<word>${asked}</word>`,
        `<sentence>${textOf(sentence)}</sentence>`,
        `<language>${textOf(lang)}</language>`,
      ].join('\n');
      return readDefinition(await ask('doc.define', 'doc-tools/define', task, DEFINITION), asked);
    }),

    '/ai/doc-tools/translate': route(async ({ segments, to }, ask) => {
      const translated: TranslatedSegment[] = [];
      // The runs are asked one after another. Each is numbered from 1 again, so a reply has to be
      // read against its own run: 1 in the second run isn't the document's first piece.
      for (const run of translateRuns(translateInput(segments).kept, RUN_CHARS)) {
        const task = `<language>${textOf(to)}</language>\n${segmentsText(run)}`;
        const reply = await ask('doc.translate', 'doc-tools/translate', task, TRANSLATIONS).catch(wholeEntries);
        translated.push(...readTranslations(reply, run));
      }
      return { segments: translated };
    }),

    '/ai/diagram/connect': route(async (body, ask) => {
      const shapes = cleanShapes(body.shapes);
      // A link needs two different shapes, so with fewer there is nothing to ask.
      if (shapes.length < 2) return { links: [] };
      // Uses the same task form as the next shape, with no links and nothing picked.
      const task = nextInput(shapes, [], '', body.text);
      const reply = await ask('diagram.connect', 'diagram/connect', task, LINKS).catch(wholeEntries);
      return { links: readLinks(reply, shapes) ?? [] };
    }),

    '/ai/diagram/next': route(async ({ shapes, links, picked, text }, ask) => {
      const known = cleanShapes(shapes);
      // The same answer as when the model proposes nothing: the body is JSON's `null`, still with
      // status 200.
      if (!known.length) return null;
      // A null among the links would throw in `nextInput`, which takes `from` and `to` out of each
      // one.
      const joined = Array.isArray(links) ? links.filter((link) => link && typeof link === 'object') : [];
      const task = nextInput(known, joined, picked, text);
      return readNext(await ask('diagram.next', 'diagram/next', task, NEXT));
    }),
  };
}

function askerFor(tools: DeviceTaskTools, { owner, signal }: DeviceRouteContext): Ask {
  // The manifest's settings for the call are spread last, so a field there wins over one of the
  // same name above.
  return (callId, prompt, task, schema) =>
    askModel(tools, {
      role: 'edit',
      key: callId,
      owner,
      system: tools.prompts.build(prompt),
      task,
      schema,
      signal,
      ...routingManifest.calls[callId].device,
    });
}

/** Without tags of its own: it stands between ours. */
function textOf(value: unknown): string {
  // Angle brackets turn into spaces, so the text can't close the tag around it: `</word><x>`
  // becomes `/word x`. The cut comes last and counts the cleaned text.
  return typeof value === 'string'
    ? value
        .replace(/[<>\s]+/g, ' ')
        .trim()
        .slice(0, MOST_LETTERS)
    : '';
}
