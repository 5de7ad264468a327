// What somebody asks for at the caret that isn't more text: an element named in their own words, texts for a slide's boxes,
// and ideas in the menu of elements.
import { firstJson } from '#shared/device-ai/first-json.ts';
import { line } from '#shared/device-ai/words/clean-text.ts';
import { ELEMENT_KINDS, elementKindFromWord } from '#shared/page/making/element-kinds.ts';
import type { WriterAsk } from '#shared/page/making/writer-ask.ts';
import { objectIn } from '#shared/values/given.ts';
import { cleanBoxes } from '../../page-writing/suggestions/boxes-reply.ts';
import { cleanElementDescription, cleanElementIdeas } from '../../page-writing/suggestions/element-replies.ts';
import type { BoxesRequest, ElementRequest } from '../../page-writing/writer/writer-request.ts';
import { checkSpecialLines } from './special-lines.ts';

export const PLAN_SCHEMA = {
  type: 'object',
  properties: {
    kind: { type: 'string', enum: ['text', ...ELEMENT_KINDS.map(({ kind }) => kind)] },
    shows: { type: 'string' },
  },
  required: ['kind', 'shows'],
  additionalProperties: false,
};

/** The line that names the element which an instruction asks for; empty when it asks for words. */
export function plannedLine(answer: string, datasets: readonly string[]): string {
  const { kind, shows } = objectIn(firstJson(answer));
  const known = typeof kind === 'string' ? elementKindFromWord(kind) : undefined;
  const words = line(shows, 180).replaceAll(':::', '').trim();
  if (!known || !words) return '';
  return checkSpecialLines(`::: ${known.kind} ${words}`, datasets, elementKindFromWord);
}

export type AskedRequest = BoxesRequest | ElementRequest;

export function askedMode(request: AskedRequest, { element }: WriterAsk): string {
  if ('refs' in request) return 'boxes';
  return element?.rank ? 'elements' : 'element';
}

/** `raw` has the answer's beginning, too. */
export function cleanAsked(
  raw: string,
  request: AskedRequest,
  { element, declined }: WriterAsk,
  { datasets, isWhole }: { datasets: readonly string[]; isWhole: boolean },
): string {
  if ('refs' in request)
    return cleanBoxes(raw, request.refs, { complete: isWhole, isKind: elementKindFromWord, datasets });
  if (!element?.rank) return cleanElementDescription(raw, element?.kind ?? '', element?.typed ?? '');
  const kinds = (Array.isArray(declined) ? declined : []).map((one) => String(one?.kind));
  const whole = isWhole ? raw : raw.slice(0, raw.lastIndexOf('\n') + 1);
  return cleanElementIdeas(whole, datasets, elementKindFromWord, kinds);
}
