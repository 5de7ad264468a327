// The forms of the open page ask here for the key that their answers are written with. What a form without a key was
// sent with is kept beside the page; the person hears that it was sent only when it is stored.
//
// The page's own scripts can ask, too, as often as they like. So each form that the page holds gets one dataset, and nothing else does.
import { LX_DATASET_ID_ATTR, LX_FORM_ALIAS_ATTR } from '#shared/documents/form-markup.ts';
import type { FormAnswers, FormKey, FormKeyRequest } from '#shared/documents/form-routes.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { showToast } from '../core/kit/notices/notices.ts';
import { ask } from '../core/service/ask.ts';
import type { Translate } from '../core/words/translate.ts';
import { editorFrame, sendToFrame } from '../editor/frame/frame-target.ts';
import { type PageOpening, thisOpening } from '../editor/frame/page-opening.ts';
import { onFrameReport } from '../editor/reports/frame-reports.ts';

/** Works until the function that it answers is called. */
export function installFormKeys(filePath: () => string | null, t: Translate): () => void {
  const ends = [
    onFrameReport('form:mint-request', (request) => void connect(filePath(), request)),
    onFrameReport('form:connect', (form) => void giveScript(filePath(), form, t)),
    onFrameReport('form:submitted', ({ data }) => void keep(filePath(), data, t)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

async function connect(pagePath: string | null, request: FrameToHost['form:mint-request']): Promise<void> {
  const { formId } = request;
  if (!pagePath || typeof formId !== 'string') return;
  // Another page may be open by the time that the answer comes.
  const frame = editorFrame();
  const page = thisOpening();
  try {
    const dataset = await datasetInPage(page, formId);
    if (dataset === null) throw new Error('The page has no such form');
    const key = await keyOnce(page, `${formId} ${dataset}`, { ...request, pagePath });
    sendToFrame(frame, 'form:wire', { formId, ...key });
  } catch (error) {
    sendToFrame(frame, 'form:wire-failed', { formId, error: String((error as Error).message) });
  }
}

/** In milliseconds. A form that was just put in gets into the shell's copy of the page a moment later. */
const LOOKS_AFTER = [0, 1000, 3000];

/** The id that the form names, empty when it names none yet; null when there is no such form. */
async function datasetInPage(page: PageOpening, formId: string): Promise<string | null> {
  for (const wait of LOOKS_AFTER) {
    if (wait) await new Promise((resolve) => setTimeout(resolve, wait));
    const dataset = datasetsIn(page.text()).get(formId);
    if (dataset !== undefined) return dataset;
  }
  return null;
}

/** A page asks for all its forms at once. */
let lastRead = { html: '', datasets: new Map<string, string>() };

function datasetsIn(html: string): Map<string, string> {
  if (html !== lastRead.html) {
    const datasets = new Map<string, string>();
    if (html.includes(LX_FORM_ALIAS_ATTR)) {
      readParsedHtml(html, (doc) => {
        for (const form of doc.querySelectorAll(`form[${LX_FORM_ALIAS_ATTR}]`))
          datasets.set(form.getAttribute(LX_FORM_ALIAS_ATTR)!, form.getAttribute(LX_DATASET_ID_ATTR) ?? '');
      });
    }
    lastRead = { html, datasets };
  }
  return lastRead.datasets;
}

/** What the forms of the open page have got, by their names and what they were connected with in its text. */
const given = new Map<string, Promise<FormKey | null>>();
let givenIn: PageOpening | null = null;

/** Whoever asks again for the same form changes what it asks for, and gets no second dataset. */
function keyOnce(page: PageOpening, form: string, request: FormKeyRequest): Promise<FormKey> {
  if (!givenIn?.isOpen()) {
    given.clear();
    givenIn = page;
  }
  const before = given.get(form) ?? Promise.resolve(null);
  const asking = before.then((known) => {
    const connected = known && { datasetId: known.datasetId, writeKeyId: known.writeKeyId };
    const body = { ...request, ...connected } satisfies FormKeyRequest;
    return ask('POST /form-keys', {}, { body, credentials: 'include' });
  });
  const next = asking.catch(() => before);
  given.set(form, next);
  return asking;
}

async function giveScript(
  pagePath: string | null,
  { name, title, markup }: FrameToHost['form:connect'],
  t: Translate,
): Promise<void> {
  if (!pagePath) return;
  const frame = editorFrame();
  try {
    const body = { html: markup, pagePath, title };
    const { html, wired } = await ask('POST /capture-pages/wire', {}, { body });
    if (!wired) throw new Error('Nothing was connected');
    sendToFrame(frame, 'form:connected', { name, script: html.slice(markup.length) });
  } catch {
    showToast(t('forms.notConnected'), { kind: 'error' });
  }
}

async function keep(pagePath: string | null, data: Record<string, unknown>, t: Translate): Promise<void> {
  if (!pagePath) return;
  const frame = editorFrame();
  let ok = true;
  try {
    const body: FormAnswers = { pagePath, data };
    await ask('POST /form-answers', {}, { body, credentials: 'include', noRetry: true });
  } catch {
    ok = false;
  }
  sendToFrame(frame, 'form:kept', { ok });
  showToast(ok ? t('forms.kept') : t('forms.notKept'), { kind: ok ? 'success' : 'error' });
}
