/**
 * Asks the shell for the key that a form's answers are written with. Until it has come, the form's button holds
 * "pending"; when it can't come, a notice in the form says so and offers another try.
 */
import {
  type FormField,
  LX_DATASET_ID_ATTR,
  LX_FIELD_ID_ATTR,
  LX_FORM_ALIAS_ATTR,
  LX_WRITE_KEY_ID_ATTR,
  LX_WRITE_TARGET_PENDING,
  WRITE_TARGET_ATTR,
} from '#shared/documents/form-markup.ts';
import type { AttributeReport } from '#shared/frame/content-report.ts';
import type { HostToFrame } from '#shared/frame/frame-channels.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { onHostMessage, postToHostOr } from '../../core/frame/host-link.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { controlsOf } from './field-markup.ts';
import { valueTypeOf } from './field-names.ts';
import { saveButtonOf } from './sending-parts.ts';

/**
 * By alias: the form element that last asked for a key. An entry goes away only when a key is
 * taken, so it outlives a failed request.
 */
export const __lxPendingMints = new Map<string, HTMLFormElement>();

/** What a form asks for, each field once. */
export function __lxCollectFormFields(form: Element): FormField[] {
  // The first wrapper with a name wins. One without controls is passed over before it claims the
  // name, so a later wrapper of that name can still count.
  const fields = new Map<string, FormField>();
  for (const wrapper of form.querySelectorAll(`[${LX_FIELD_ID_ATTR}]`)) {
    const name = wrapper.getAttribute(LX_FIELD_ID_ATTR);
    const controls = controlsOf(wrapper);
    // A question whose field was deleted asks nothing.
    if (!name || !controls.length || fields.has(name)) continue;
    // One required control makes the whole field required, as with a set of radio buttons where
    // only the first carries the attribute.
    const required = controls.some((control) => control.required);
    fields.set(name, { name, type: valueTypeOf(wrapper), required });
  }
  return [...fields.values()];
}

/** A check of a form that has its key is quiet: whether it fails, the form can be sent. */
export function __lxRequestFormMint(form: HTMLFormElement, isCheck = false): void {
  const alias = form.getAttribute(LX_FORM_ALIAS_ATTR);
  const fields = __lxCollectFormFields(form);
  // Without an alias there is nothing to match the reply to, and without fields nothing to ask
  // for; neither leaves a trace in the maps.
  if (!alias || !fields.length) return;
  __lxPendingMints.set(alias, form);
  // Noted before the message goes out, so `asksForNews` stays quiet about these same fields while
  // the reply is awaited.
  told.set(alias, JSON.stringify(fields));
  // Only a form that already holds a key counts as checked. A later request without `isCheck`
  // takes the alias out again, so its failure is shown.
  if (isCheck && !isPending(form)) checked.add(alias);
  else checked.delete(alias);
  // Takes away the notice of an earlier failure while the new request is under way.
  __lxSetFormMintState(form, 'pending');
  const known = connectionOf(form);
  frameLog.debug('[reactive-form] mint-request', alias, fields.length, 'datasetId' in known);
  const failed = (error: unknown) => {
    frameLog.warn('[reactive-form] mint-request send failed', alias, (error as Error)?.message);
    __lxSetFormMintState(form, 'error');
  };
  // Ids known from an earlier connection go along with the request, whether they stand on the form
  // or are only remembered here.
  postToHostOr(failed, 'form:mint-request', { formId: alias, fields, title: formTitle(form), ...known });
}

/** Whether the form came from somebody else, whose shell is getting it a key at this moment. */
export function isBeingConnected(form: HTMLFormElement): boolean {
  const alias = form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '';
  // An alias in `told` was asked for from this window, so nobody else is being waited for.
  if (!isPending(form) || told.has(alias)) return false;
  // The first call starts the clock for this element and later calls keep it. A form first seen at
  // 0 ms is given until just before 5000 ms; from then on the answer is false.
  const since = seenSince.get(form) ?? Date.now();
  seenSince.set(form, since);
  return Date.now() - since < OTHERS_TAKE_MS;
}

/** Whether the shell doesn't know yet what the form asks for now, or the form has no key. */
export function asksForNews(form: HTMLFormElement): boolean {
  const alias = form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '';
  // The comparison covers names, types, required flags and their order, so moving a field counts
  // as news too. An alias not yet told of has no entry and is always news.
  if (told.get(alias) !== JSON.stringify(__lxCollectFormFields(form))) return true;
  // A pending form also needs a request when the waiting entry is missing or belongs to another
  // element, as when the form's element has been replaced by a new one.
  return isPending(form) && __lxPendingMints.get(alias) !== form;
}

/**
 * "pending" and "ok" look the same here: both only take the notice away. A failure to draw is
 * logged and not thrown, so the callers carry on with the key itself.
 */
export function __lxSetFormMintState(form: HTMLFormElement, state: 'pending' | 'ok' | 'error'): void {
  try {
    let notice = form.querySelector<HTMLElement>(`:scope > [${NOTICE_ATTR}]`);
    if (state !== 'error') {
      notice?.remove();
      return;
    }
    if (!notice) {
      notice = chromeElement('div', 'mint-chip');
      notice.setAttribute(NOTICE_ATTR, form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '');
      notice.contentEditable = 'false';
      notice.setAttribute('role', 'alert');
      notice.setAttribute('style', NOTICE_STYLE);
      form.prepend(notice);
    }
    const retry = document.createElement('button');
    retry.type = 'button';
    retry.textContent = i18n('reactiveForm.retry');
    retry.setAttribute('style', RETRY_STYLE);
    retry.addEventListener('click', (event) => {
      event.preventDefault();
      // Keeps the click from listeners further up, such as those of the form. With its type of
      // "button" it doesn't send the form either.
      event.stopPropagation();
      // Asks without `isCheck`, so another failure brings the notice back.
      __lxRequestFormMint(form);
    });
    // An existing notice is used again with fresh content, so repeated failures don't pile up.
    notice.replaceChildren(i18n('reactiveForm.notWired'), retry);
  } catch (error) {
    frameLog.warn('[reactive-form] mint-state render failed', (error as Error)?.message);
  }
}

export function installFormMint(): void {
  onHostMessage('form:wire', (wiring) => {
    try {
      takeKey(wiring);
    } catch (error) {
      frameLog.warn('[reactive-form] form:wire failed', (error as Error)?.message);
    }
  });
  onHostMessage('form:wire-failed', ({ formId, error }) => {
    try {
      const form = formId && waitingForm(formId);
      if (!form) return;
      // A failed check shows nothing, because the form had its key when it was asked for; the
      // failure is only logged.
      if (!checked.has(formId)) __lxSetFormMintState(form, 'error');
      frameLog.warn('[reactive-form] mint failed', formId, String(error ?? '').slice(0, 80));
    } catch {
      frameLog.warn('[reactive-form] form:wire-failed handler error');
    }
  });
}

type Connection = { datasetId?: string; writeKeyId?: string };

export const OTHERS_TAKE_MS = 5000;
/**
 * Held weakly, so a form that was removed from the page isn't kept alive by its time.
 */
const seenSince = new WeakMap<Element, number>();

/** By alias: the fields that the shell was told of last. */
const told = new Map<string, string>();
/**
 * Aliases whose last request was a check of a form that had its key.
 */
const checked = new Set<string>();
/** By alias. An undone step brings back a form as it was before it was connected. */
const connections = new Map<string, Connection>();
/** By alias. */
const past = new Map<string, readonly string[]>();

const NOTICE_ATTR = 'data-lx-mint-chip';
const NOTICE_STYLE =
  'display:flex;align-items:center;gap:8px;margin:8px 0;padding:8px 12px;border:1px solid #fecaca;border-radius:8px;' +
  'background:#fef2f2;color:#991b1b;font:13px system-ui,sans-serif;user-select:none';
const RETRY_STYLE =
  'padding:4px 10px;border:none;border-radius:6px;background:#991b1b;color:white;font:13px system-ui,sans-serif;cursor:pointer';

/** What fields of the form were called that aren't there any more: answers may be kept under these names. */
export function pastNamesOf(form: HTMLFormElement): readonly string[] {
  return past.get(form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '') ?? [];
}

/**
 * Needs an alias, a key and a form to put it on; otherwise nothing changes and the form goes on
 * waiting. The ids are remembered first, then the attributes are written, and only what differs is
 * reported.
 */
function takeKey({ formId, writeKey, datasetId, writeKeyId, past: names }: HostToFrame['form:wire'][0]): void {
  const form = formId && writeKey && waitingForm(formId);
  if (!form) return;
  __lxPendingMints.delete(formId);
  connections.set(formId, { datasetId, writeKeyId });
  past.set(formId, names ?? []);
  const changes: [Element | null, string, string | undefined][] = [
    [form, LX_DATASET_ID_ATTR, datasetId],
    [form, LX_WRITE_KEY_ID_ATTR, writeKeyId],
    [saveButtonOf(form), WRITE_TARGET_ATTR, writeKey],
  ];
  // Leaves out a missing button, a missing value and what is already in place. The same wiring
  // arriving twice therefore ends after the notice is cleared, without another report.
  const news = changes.filter(([el, name, value]) => el && value && el.getAttribute(name) !== value);
  __lxSetFormMintState(form, 'ok');
  if (!news.length) return;
  textEditing.besideTyping(() => {
    for (const [el, name, value] of news) el!.setAttribute(name, value!);
  });
  // An element that can't be given an id loses only its own entry; its attribute is already set
  // and the others are still reported. With no entries left, the report goes out without
  // `attributeOps`.
  const attributeOps = news.flatMap(([el, attribute, value]): AttributeReport[] => {
    try {
      return [{ elementId: getOrAssignElementId(el!), attribute, value: value! }];
    } catch {
      return [];
    }
  });
  const selector = buildCssSelector(form);
  sendContentChanged(selector, { machine: true, ...(attributeOps.length && { attributeOps }) });
  frameLog.debug('[reactive-form] wired', formId, String(datasetId ?? '').slice(0, 8));
}

function isPending(form: HTMLFormElement): boolean {
  // A form without a save button isn't pending.
  return saveButtonOf(form)?.getAttribute(WRITE_TARGET_ATTR) === LX_WRITE_TARGET_PENDING;
}

function waitingForm(alias: string): HTMLFormElement | null {
  const remembered = __lxPendingMints.get(alias);
  // The remembered element comes first, which matters when several forms share an alias. If it has
  // left the page, the first form with that alias takes its place.
  if (remembered?.isConnected) return remembered;
  return document.querySelector(`form[${LX_FORM_ALIAS_ATTR}="${CSS.escape(alias)}"]`);
}

function connectionOf(form: HTMLFormElement): Connection {
  const datasetId = form.getAttribute(LX_DATASET_ID_ATTR);
  const writeKeyId = form.getAttribute(LX_WRITE_KEY_ID_ATTR);
  // The form's own attributes win over what is remembered. The key id counts only beside a dataset
  // id; without one, both come from the last wiring, or nothing does.
  if (datasetId) return { datasetId, ...(writeKeyId && { writeKeyId }) };
  return connections.get(form.getAttribute(LX_FORM_ALIAS_ATTR) ?? '') ?? {};
}

/** What the form is called where its answers are read. */
export function formTitle(form: HTMLFormElement): string {
  const named = form.getAttribute('aria-label') ?? form.querySelector(HEADINGS)?.textContent;
  // The last heading that the form follows in document order. Headings inside the form don't count
  // here, since the form begins before them.
  const above = [...document.querySelectorAll(HEADINGS)].findLast(
    (heading) => heading.compareDocumentPosition(form) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  // The form's own name comes first, then the heading above, then the title of the page. Blank
  // ones are passed over.
  const title = [named, above?.textContent, document.title].map((text) => text?.trim()).find(Boolean);
  return (title ?? '').replace(/\s+/g, ' ').slice(0, 200);
}

const HEADINGS = 'legend, h1, h2, h3, h4, h5, h6';
