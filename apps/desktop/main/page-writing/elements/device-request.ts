// What the model on this device is told when an element is asked for: which template, what stands around the place, and in
// which language to write.
import { createHash } from 'node:crypto';
import type { ElementBeginAnswer, ElementJobPayload, PromptVars } from '#shared/page/making/element-job.ts';
import { detectTextLanguage, languageName, normalizeLocale } from '#shared/text/text-language.ts';
import { figureType } from './figure-type.ts';
import { schemaFor } from './schemas.ts';

/** For what the model writes as markup; figures have their own. */
export const MARKUP_PROMPT = 'element/markup';
export const FIGURE_PROMPT = 'element/figure';

export function deviceElementBegin(payload: ElementJobPayload): Omit<ElementBeginAnswer, 'jobId'> {
  const schema = schemaFor(payload);
  return {
    prompt: promptOf(payload, schema !== undefined),
    vars: deviceElementVars(payload, !schema),
    user: elementUserMessage(deviceSized(payload)),
    ...(schema && { schema }),
  };
}

export function deviceElementVars(payload: ElementJobPayload, writesMarkup: boolean): PromptVars {
  const { kind, surface, pendingId } = payload;
  const lang = elementLang(payload);
  const vars: PromptVars = {
    language: lang ? languageName(lang) : 'the language of the page',
    doc: surface === 'doc',
    deck: surface === 'deck',
    page: surface === 'page',
  };
  const elementId = elementIdHint(pendingId);
  if (kind === 'figure') {
    const type = `type_${figureType(payload).replaceAll('-', '_')}`;
    return { ...vars, elementId, figureCaptioned: true, [type]: true };
  }
  const isSimulation = kind === 'simulation';
  return writesMarkup ? { ...vars, simulation: isSimulation, block: !isSimulation, elementId } : vars;
}

/** A small model reads less of what stands around, and all of what is asked for. */
export function deviceSized({ geometry, ...payload }: ElementJobPayload): ElementJobPayload {
  const { context, surface } = payload;
  return {
    ...payload,
    context: { ...context, before: context.before.slice(-900), after: context.after.slice(0, 300) },
    ...(geometry && surface === 'deck' && { geometry }),
  };
}

export function elementUserMessage(payload: ElementJobPayload): string {
  const { surface, context, description, dataset } = payload;
  const lang = elementLang(payload);
  const named = (name: string, value: string | undefined) => (value ? `${name}${value}` : '');
  return [
    '<anchor>',
    `page: ${SURFACES[surface]}`,
    named('title: ', context.title.slice(0, 200)),
    named('under the heading: ', context.heading.slice(0, 200)),
    named('write it in: ', lang && languageName(lang)),
    `element id: ${elementIdHint(payload.pendingId)}`,
    roomFor(payload),
    `the page ${context.pageHasBoot ? 'already boots' : 'does not boot'} the data runtime`,
    named('text before it:\n', context.before.slice(-1500)),
    named('text after it:\n', context.after.slice(0, 600)),
    '</anchor>',
    '<request>',
    description,
    named('dataset: ', dataset?.slice(0, 200)),
    '</request>',
  ]
    .filter(Boolean)
    .join('\n');
}

/** It becomes part of the element's classes and ids. */
export function elementIdHint(pendingId: string): string {
  return createHash('sha256').update(pendingId).digest('hex').slice(0, 8);
}

/** The language of the text around, else of the request; that of the writer only on an empty page. */
export function elementLang({ context, description, userLocale }: ElementJobPayload): string | undefined {
  const near = [context.before.slice(-900), context.heading, context.after.slice(0, 300)];
  const around = near.filter((text) => text.trim()).join('\n');
  return (
    detectTextLanguage(around) ??
    detectTextLanguage(description.slice(0, 1000)) ??
    ((!around && normalizeLocale(userLocale)) || undefined)
  );
}

const SURFACES = { doc: 'a document', deck: 'a slide', page: 'a web page' } as const;

function promptOf(payload: ElementJobPayload, hasSchema: boolean): string {
  if (payload.kind === 'figure') return hasSchema ? `${FIGURE_PROMPT}-${figureType(payload)}` : FIGURE_PROMPT;
  return hasSchema ? `element/${payload.kind}` : MARKUP_PROMPT;
}

function roomFor({ geometry, surface }: ElementJobPayload): string {
  if (!geometry?.w) return '';
  const [width, height] = [Math.round(geometry.w), Math.round(geometry.h || 0)];
  return surface === 'deck'
    ? `its spot: about ${width}×${height} px`
    : `its width: about ${width} px (the height is whatever it needs)`;
}
