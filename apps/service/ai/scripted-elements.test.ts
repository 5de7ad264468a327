/*
 * Runs each kind of element through the whole path from request to finished markup, with the
 * scripted model in the place of a real one. A payload becomes an ask, the ask gets a reply, and
 * finishDeviceElement turns the reply into HTML that must hold a mark typical of the wanted type.
 * So a case fails when the answers and the code that reads them no longer agree on a form.
 */
import { expect, test } from 'vitest';
import type { ElementJobPayload } from '#shared/page/making/element-job.ts';
import { deviceElementBegin } from '../../desktop/main/page-writing/elements/device-request.ts';
import { finishDeviceElement } from '../../desktop/main/page-writing/elements/finish-element.ts';
import { scriptedModel } from './scripted-model.ts';

const payloadFor = (kind: string, description: string, source?: string): ElementJobPayload => ({
  pagePath: '~local/a.html',
  rel: 'a.html',
  pendingId: 'lxp_123456',
  device: true,
  surface: 'doc',
  kind: kind as ElementJobPayload['kind'],
  description,
  ...(source && { source }),
  context: { before: '', after: '', heading: '', title: '', lang: 'en', classes: [], pageHasBoot: false },
});

test.each([
  ['table', '', 'data-lx-element="table"'],
  ...['pie', 'line', 'area', 'grouped', 'horizontal', 'any'].map((word) => ['chart', word, 'data-lx-viz=']),
  ...['tree', 'cycle', 'hub', 'column', 'row'].map((word) => ['diagram', word, 'data-lx-draw']),
  ['quiz', '', 'data-lx-q'],
  ['form', '', 'type="email"'],
  ...['flashcards', 'timeline', 'matching', 'ordering', 'sorting'].map((type) => ['block', type, `"${type}"`]),
  ['game', 'quickfire', '"quickfire"'],
  ['game', 'bins', '"bins"'],
  ['game', 'a path', '"order"'],
  ['game', 'any', '"pairs"'],
  ...['graph', 'venn', 'floor-plan', 'geometry'].map((type) => ['figure', type, '<svg']),
] as [string, string, string][])(
  'the stand-in for a model has a sound answer for a %s: %s',
  async (kind, words, mark) => {
    // A figure passes its type in source as well; for the other kinds the type is found only in
    // the description.
    const payload = payloadFor(kind, `Make one: ${words}`, kind === 'figure' ? words : undefined);
    const ask = { ...deviceElementBegin(payload), signal: new AbortController().signal };
    // The pace resolves at once, so the reply comes without any delay between its pieces.
    const reply = await scriptedModel(async () => {})(ask);
    const steps = { wire: async (form: string) => form, check: (html: string) => html, warn() {}, tag: '' };
    const made = await finishDeviceElement(payload, { reply }, steps);
    expect(made).toMatchObject({ outerHTML: expect.stringContaining(mark) });
  },
);
