/**
 * Binds a page's forms to the datasets that collect their answers:
 *   <input data-lx-model="contact.email">  <button data-lx-save="contact" data-lx-write-target="KEY">
 * Nothing is bound one by one: a form that comes later works as well.
 */
import { ensureFormGridStyle } from '#shared/documents/dom/form-grid.ts';
import {
  MODEL_ATTR,
  REDIRECT_ATTR,
  SAVE_ATTR,
  SHOW_ATTR,
  WRITE_TARGET_ATTR,
} from '#shared/documents/form-markup.ts';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { answersIn, type Control, clear, controlsOf, isComplete } from './answers.ts';
import { dataClient } from './data-client.ts';
import { follow } from './follow.ts';
import { sayAt } from './form-status.ts';
import { wordsFor } from './form-words.ts';
import type { PageAnswers } from './page-answers.ts';
import { showParts } from './shown-parts.ts';

export interface DataSource {
  writeKey?: string;
  /** Answers that the page shows. */
  readKey?: string;
}

export interface ReactiveApp {
  /** By source; "_status" tells how the last saving of each went. */
  data: Record<string, unknown>;
  sources: Record<string, DataSource>;
  /** Settles when the entry is stored; fails when it isn't. */
  save(alias: string, entry?: object): Promise<void>;
}

export interface BootOptions {
  data?: Record<string, unknown>;
  lxDataSources?: Record<string, DataSource>;
}

/** What a key looks like; until there is one, a form holds another word. */
const KEY = /^[a-z0-9_-]{10,64}$/;

export const app: ReactiveApp = { data: { _status: {} }, sources: {}, save };

/** May run again: a page gets its forms one after the other. */
export function boot({ data = {}, lxDataSources = {} }: BootOptions = {}): ReactiveApp {
  for (const [name, value] of Object.entries(data)) app.data[name] ??= value;
  Object.assign(app.sources, lxDataSources);
  listen();
  ensureFormGridStyle();
  for (const [alias, { readKey }] of Object.entries(lxDataSources)) if (readKey) void load(alias, readKey);
  refresh();
  return app;
}

let isListening = false;
const busy = new Set<string>();
/** By source: what stood in the form when it was emptied last, and when that was. Many people press everything twice. */
const emptied = new Map<string, { text: string; at: number }>();
const DOUBLE_PRESS_MS = 1000;
/** What didn't arrive, by source. Sent again as the same entry, it counts once; changed answers are its next revision. */
const unsent = new Map<string, { entryId: string; revision: number; text: string }>();

function listen(): void {
  if (isListening) return;
  isListening = true;
  document.addEventListener('input', keepValue);
  document.addEventListener('change', keepValue);
  document.addEventListener('click', (event) => {
    const button = (event.target as Element).closest?.(`[${SAVE_ATTR}]`);
    if (button && !event.defaultPrevented) void submit(button);
  });
  document.addEventListener('DOMContentLoaded', refresh);
  showFocus();
}

/**
 * The editor's buttons are written without an outline. Whoever comes by key has to see where they are: on white paper too, where a
 * ring in the colour of the button's words would be white.
 */
function showFocus(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`[${SAVE_ATTR}]:focus-visible { outline: auto #1a73e8 !important; outline-offset: 2px }`);
  document.adoptedStyleSheets.push(sheet);
}

function keepValue({ target }: Event): void {
  const path = (target as Element).getAttribute?.(MODEL_ATTR);
  const alias = path?.split('.')[0];
  if (!path || !alias) return;
  const own = controlsOf(alias).filter((control) => control.getAttribute(MODEL_ATTR) === path);
  app.data[alias] = { ...(app.data[alias] as object), ...answersIn(own) };
  // Whoever begins another answer has read the thanks for the last one.
  Object.assign(app.data._status as object, { [`${alias}Saved`]: false });
  refresh();
}

async function submit(button: Element): Promise<void> {
  const alias = button.getAttribute(SAVE_ATTR)!;
  const form = button.closest('form');
  const controls: Control[] = controlsOf(alias, form ?? document);
  if (busy.has(alias)) return;
  const answers = answersIn(controls);
  const sent = JSON.stringify(answers);
  const last = emptied.get(alias);
  if (last?.text === sent && Math.abs(Date.now() - last.at) < DOUBLE_PRESS_MS) return;
  if (!isComplete(controls)) return;
  if (Object.values(answers).every((answer) => String(answer) === '')) {
    sayAt(button, wordsFor(button).empty);
    return;
  }
  busy.add(alias);
  try {
    await save(alias, entryOf(alias, answers));
    // What is sent next is another answer.
    unsent.delete(alias);
    sayAt(button, '');
    // The next press would send the same answers again. What was written meanwhile stays.
    if (JSON.stringify(answersIn(controls)) === sent) {
      for (const control of controls) clear(control);
      emptied.set(alias, { text: JSON.stringify(answersIn(controls)), at: Date.now() });
    }
    // It stands below a button that may have been the last thing in the window.
    document
      .querySelector(`[${SHOW_ATTR}="_status.${CSS.escape(alias)}Saved"]`)
      ?.scrollIntoView({ block: 'nearest' });
    follow(button.getAttribute(REDIRECT_ATTR) ?? form?.getAttribute(REDIRECT_ATTR));
  } catch (error) {
    sayAt(button, whyNot(error, button));
  } finally {
    busy.delete(alias);
  }
}

async function save(alias: string, entry?: object): Promise<void> {
  try {
    await write(keyOf(alias), entry ?? entryOf(alias, answersIn(controlsOf(alias))));
    if (!entry) unsent.delete(alias);
    setStatus(alias, true, '');
  } catch (error) {
    setStatus(alias, false, whyNot(error, buttonOf(alias) ?? document.body));
    throw error;
  }
}

/**
 * On the web, visitors can't help it when a form was published before it had its key, or with that of another workspace: what they
 * send is kept with the page.
 */
async function write(key: string | undefined, entry: object): Promise<void> {
  const { LXPageAnswers: page } = window as { LXPageAnswers?: PageAnswers };
  try {
    if (!key) throw new NotConnected();
    await dataClient.write(key, entry);
  } catch (error) {
    const hasNoPlace = error instanceof NotConnected || (error as { status?: number }).status === 404;
    if (!page || !hasNoPlace) throw error;
    await page.keep(entry);
  }
}

function entryOf(alias: string, responses: Record<string, unknown>): object {
  const text = JSON.stringify(responses);
  const last = unsent.get(alias);
  const entryId = last?.entryId ?? crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;
  const revision = last ? last.revision + Number(last.text !== text) : 1;
  unsent.set(alias, { entryId, revision, text });
  return { schemaContract: GENERIC_ENTRY_CONTRACT, entryId, revision, responses };
}

class NotConnected extends Error {}

/** Read by whoever writes the page. */
const NOT_CONNECTED = 'This form is not connected yet, so nothing was sent. Your answers are still here.';

function whyNot(error: unknown, form: Element): string {
  if (error instanceof NotConnected) return NOT_CONNECTED;
  const { closed, failed } = wordsFor(form);
  return (error as { status?: number }).status === 410 ? closed : failed;
}

function keyOf(alias: string): string | undefined {
  const key = app.sources[alias]?.writeKey ?? buttonOf(alias)?.getAttribute(WRITE_TARGET_ATTR) ?? '';
  return KEY.test(key) ? key : undefined;
}

function buttonOf(alias: string): Element | null {
  return document.querySelector(`[${SAVE_ATTR}="${CSS.escape(alias)}"][${WRITE_TARGET_ATTR}]`);
}

function setStatus(alias: string, isSaved: boolean, message: string): void {
  Object.assign(app.data._status as object, {
    [`${alias}Saved`]: isSaved,
    [`${alias}Error`]: !isSaved,
    [`${alias}Message`]: message,
  });
  refresh();
}

async function load(alias: string, key: string): Promise<void> {
  app.data[alias] = await dataClient.read(key).catch(() => app.data[alias]);
  refresh();
}

function refresh(): void {
  showParts((path) =>
    path
      .split('.')
      .reduce<unknown>((value, name) => (value as Record<string, unknown> | undefined)?.[name], app.data),
  );
}
