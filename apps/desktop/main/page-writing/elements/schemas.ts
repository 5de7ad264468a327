// The form of the answer that a model gives for each kind of element. Only objects, lists, choices and plain values are
// used, so that every engine can hold a model to them. Fields stand in the order in which a writer thinks of them.

import { KINDS } from '#shared/charts/table/chart-types.ts';
import { CAPTURE_FIELD_TYPES } from '#shared/device-ai/words/capture-page.ts';
import type { ElementJobInput } from '#shared/page/making/element-job.ts';
import type { FigureType } from '#shared/page/making/element-kinds.ts';
import { DIAGRAM_LAYOUTS, DIAGRAM_ROLES } from '../builders/diagram-spec.ts';
import { AUDIENCES } from '../played/themes.ts';
import { figureType } from './figure-type.ts';

type Asked = Pick<ElementJobInput, 'kind' | 'source' | 'description'>;

/** Nothing when the model writes markup. */
export function schemaFor(asked: Asked): object | undefined {
  if (asked.kind !== 'figure') return KIND_SCHEMAS[asked.kind];
  const type = figureType(asked);
  return type === 'drawing' ? undefined : FIGURE_SCHEMAS[type];
}

/** Pictures, films and sounds are made or found elsewhere. */
export function isDeviceElementKind(kind: string): boolean {
  return Object.hasOwn(KIND_SCHEMAS, kind) || kind === 'figure' || kind === 'simulation';
}

const text = { type: 'string' };
const number = { type: 'number' };
const flag = { type: 'boolean' };
const choice = (values: readonly string[]) => ({ type: 'string', enum: [...values] });
const list = (items: object) => ({ type: 'array', items });

/** All fields are needed but those named. */
function object(properties: Record<string, object>, optional: readonly string[] = []): object {
  const required = Object.keys(properties).filter((name) => !optional.includes(name));
  return { type: 'object', properties, required, additionalProperties: false };
}

/** One thing that is played, of several types: each fills only the lists that are its own. */
function played(types: readonly string[], lists: Record<string, object>): object {
  const head = { type: choice(types), title: text, howTo: text, audience: choice(AUDIENCES) };
  return object({ ...head, ...lists }, Object.keys(lists));
}

const KIND_SCHEMAS: Readonly<Record<string, object>> = {
  table: object({ caption: text, columns: list(text), rows: list(list(text)) }),
  chart: object({ title: text, kind: choice(KINDS), columns: list(text), rows: list(list(text)) }),
  diagram: object({
    layout: choice(DIAGRAM_LAYOUTS),
    boxes: list(object({ key: text, label: text, role: choice(DIAGRAM_ROLES) })),
    links: list(object({ from: text, to: text })),
    caption: text,
  }),
  quiz: object({
    title: text,
    intro: text,
    questions: list(object({ prompt: text, choices: list(text), answer: text })),
    submit: text,
  }),
  form: object({
    title: text,
    intro: text,
    fields: list(
      object({ label: text, type: choice(CAPTURE_FIELD_TYPES), options: list(text), required: flag }, [
        'options',
      ]),
    ),
    submit: text,
  }),
  block: played(['flashcards', 'timeline', 'matching', 'ordering', 'sorting', 'other'], {
    cards: list(object({ front: text, back: text })),
    events: list(object({ date: text, title: text, detail: text })),
    pairs: list(object({ left: text, right: text })),
    items: list(text),
    groups: list(object({ name: text, items: list(text) })),
  }),
  game: played(['pairs', 'quickfire', 'bins', 'order'], {
    pairs: list(object({ a: text, b: text })),
    rounds: list(object({ prompt: text, answer: text, wrong: list(text) })),
    bins: list(object({ name: text, items: list(text) })),
    items: list(text),
  }),
};

const axis = object({ min: number, max: number, label: text });

const FIGURE_SCHEMAS: Readonly<Record<FigureType, object>> = {
  graph: object({
    curves: list(object({ expr: text, label: text })),
    points: list(object({ x: number, y: number, label: text })),
    x: axis,
    y: axis,
    caption: text,
  }),
  venn: object({ sets: list(text), items: list(object({ text, in: list(text) })), caption: text }),
  'floor-plan': object({
    rooms: list(object({ name: text, width: number, depth: number })),
    unit: text,
    entrance: object({ room: text, label: text }),
    caption: text,
  }),
  geometry: object({
    points: list(object({ name: text, x: number, y: number })),
    segments: list(object({ from: text, to: text, label: text })),
    angles: list(object({ at: text, from: text, to: text, label: text, right: flag })),
    caption: text,
  }),
};
