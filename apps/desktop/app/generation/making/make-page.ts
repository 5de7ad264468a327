// Makes a web page on this computer, or a quiz or a form when that is what was asked for.
import { type CaptureSpec, cleanCapturePage } from '#shared/device-ai/words/capture-page.ts';
import { cleanWebPage } from '#shared/device-ai/words/web-page.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';
import { aiCallOffered, guardAiCall } from '../../core/ai/ai-gate.ts';
import { ask } from '../../core/service/ask.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { askDevice, languageFor, wishOf } from './ask-device.ts';
import { capturePageHtml } from './capture-page.ts';
import type { PrivateMade, PrivateMakeDeps, PrivateMakeRequest, PrivateMaker } from './extension.ts';
import { drawPagePicture, placePagePicture } from './page-picture.ts';
import { saveMade, type WriteMade, withContent } from './save-made.ts';
import { band, shell, withHeroPicture } from './web-page.ts';

/** A request for a form never ends in a page that nobody can answer on. */
export const makePage: PrivateMaker = async (asked, deps, onProgress) => {
  const wantsForm = asked.intent === 'form';
  if (guardAiCall(wantsForm ? 'create.capture-page' : 'create.web-page')) return 'blocked';
  onProgress({ step: 'outline' });
  const request = asked.request.trim() || asked.title;
  const language = languageFor(asked, deps);
  const wish = wishOf(asked);
  const wanted = { request: wantsForm ? `${FORM_WANTED}\n\n${wish}` : wish, language };
  const { page: capture } = await askDevice('/ai/create/capture-page', wanted, deps);
  const spec = cleanCapturePage(capture);
  if (spec.questions.length + spec.fields.length > 0) {
    onProgress({ step: 'saving' });
    const asks = [...spec.questions.map(({ prompt }) => prompt), ...spec.fields.map(({ label }) => label)];
    const lang = writtenIn([spec.intro, ...asks].join(' '), language);
    return saveCapturePage(spec, { ...asked, lang }, deps);
  }
  if (wantsForm) return null;

  const words = { request: wish, title: asked.title, language };
  const page = cleanWebPage((await askDevice('/ai/create/web-page', words, deps)).page);
  if (!page) return null;
  onProgress({ step: 'saving' });
  const title = asked.title.trim() || page.title || page.sections[0]!.heading || deps.t('making.webPage');
  const main = page.sections.map(band).join('\n');
  const lang = writtenIn(main.replace(/<[^>]*>/g, ' '), language);
  const html = shell({ lang, title, tagline: page.tagline, main });
  const made = await saveMade(asked, deps, title, withContent(html));
  if (!made || !aiCallOffered('image-gen.draw')) return made;
  const picture = await drawPagePicture('banner', title, request, deps, onProgress);
  if (picture) {
    await placePagePicture(made.path, made.folderPath, picture, (now, figure) => withHeroPicture(now, figure));
  }
  return made;
};

const FORM_WANTED = 'It is a form that people fill in, or a quiz if it has right answers.';

/** The words of a page may be in another language than they were asked for in. */
function writtenIn(words: string, asked: string): string {
  const found = detectTextLanguage(words);
  return found && !asked.startsWith(found) ? found : asked;
}

function saveCapturePage(
  spec: CaptureSpec,
  asked: PrivateMakeRequest,
  deps: PrivateMakeDeps,
): Promise<PrivateMade | null> {
  const { t } = deps;
  const title = asked.title.trim() || spec.title || t(spec.kind === 'quiz' ? 'making.quiz' : 'making.form');
  const submit = spec.submit || t('making.send');
  return saveMade(
    asked,
    deps,
    title,
    connected(capturePageHtml(spec, { title, lang: asked.lang, submit }), title),
  );
}

/** The page is written when it is known where its answers go. One that would lose them is not kept. */
function connected(html: string, title: string): WriteMade {
  return async (folderPath, fileName) => {
    const { path } = await createNamedFile(folderPath, fileName);
    if (!path) return null;
    try {
      const wanted = { html, pagePath: path, title };
      const page = await ask('POST /capture-pages/wire', {}, { body: wanted });
      const written = page.wired > 0 && (await window.veskarune.writeFile(path, page.html));
      if (written !== false && written.success) return path;
    } catch {
      // The file goes, as when it could not be written.
    }
    await window.veskarune.deleteItem(path).catch(() => null);
    return null;
  };
}
