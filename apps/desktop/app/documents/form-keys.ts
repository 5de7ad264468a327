// The forms of the open page ask here for the key that their answers are written with. What a form without a key was
// sent with is kept beside the page; the person hears that it was sent only when it is stored.
import type { FormAnswers, FormKeyRequest } from '#shared/documents/form-routes.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { showToast } from '../core/kit/notices/notices.ts';
import { ask } from '../core/service/ask.ts';
import type { Translate } from '../core/words/translate.ts';
import { editorFrame, sendToFrame } from '../editor/frame/frame-target.ts';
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
  try {
    const body = { ...request, pagePath } satisfies FormKeyRequest;
    const key = await ask('POST /form-keys', {}, { body, credentials: 'include' });
    sendToFrame(frame, 'form:wire', { formId, ...key });
  } catch (error) {
    sendToFrame(frame, 'form:wire-failed', { formId, error: String((error as Error).message) });
  }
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
