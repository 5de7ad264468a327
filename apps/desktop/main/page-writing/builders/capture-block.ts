// Quizzes and forms: the questions in a form of their own, in the colours and the typeface of the page around.
import { captureFormMarkup, captureQuizMarkup } from '#shared/device-ai/words/capture-markup.ts';
import { type CaptureSpec, cleanCapturePage } from '#shared/device-ai/words/capture-page.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { objectIn } from '#shared/values/given.ts';
import { type ElementBuildOptions, PAGE_ACCENT } from './build-options.ts';

export type QuizSpec = Pick<CaptureSpec, 'title' | 'intro' | 'questions' | 'submit'>;
export type FormSpec = Pick<CaptureSpec, 'title' | 'intro' | 'fields' | 'submit'>;

export interface CaptureBlock {
  /** The form alone, which is then connected to where its answers are kept. */
  form: string;
  title: string;
  /** Puts the connected form into its block. */
  wrap: (form: string) => string;
}

export function readQuizSpec(value: unknown): QuizSpec | undefined {
  const { title, intro, questions, submit } = cleanCapturePage({ ...objectIn(value), kind: 'quiz' });
  return questions.length > 0 ? { title, intro, questions, submit } : undefined;
}

export function readFormSpec(value: unknown): FormSpec | undefined {
  const { title, intro, fields, submit } = cleanCapturePage({ ...objectIn(value), kind: 'form' });
  return fields.length > 0 ? { title, intro, fields, submit } : undefined;
}

export function buildQuiz(spec: QuizSpec, options: ElementBuildOptions): CaptureBlock {
  return block('quiz', spec, captureQuizMarkup(spec.questions, { indent: '' }), options);
}

export function buildForm(spec: FormSpec, options: ElementBuildOptions): CaptureBlock {
  const fields = captureFormMarkup(spec.fields, { indent: '', idPrefix: `f${options.id}` });
  return block('form', spec, fields, options);
}

/** The name of the form's source in the page's scripts. */
export function captureAlias(kind: 'quiz' | 'form', id: string): string {
  return `${kind}_${id.replace(/[^a-z\d]+/gi, '_')}`.slice(0, 40);
}

/** What the answers are found by. */
export function captureDatasetName(title: string, kind: 'quiz' | 'form'): string {
  return `${title || (kind === 'quiz' ? 'Quiz' : 'Form')} — ${kind === 'quiz' ? 'quiz responses' : 'responses'}`;
}

function block(
  kind: 'quiz' | 'form',
  { title, intro, submit }: Pick<CaptureSpec, 'title' | 'intro' | 'submit'>,
  inside: string,
  { id, lang, surface, spot }: ElementBuildOptions,
): CaptureBlock {
  const root = `lx-el-${kind[0]}-${id}`;
  const heading = [title && `<h3>${escapeHtml(title)}</h3>`, intro && `<p>${escapeHtml(intro)}</p>`].join('');
  const button = escapeHtml(submit || (kind === 'quiz' ? 'Submit' : 'Send'));
  const onSlide =
    surface === 'deck' ? { inside, ratio: spot?.w && spot.h ? spot.h / spot.w : 0.45 } : undefined;
  return {
    title,
    form:
      `<form data-lx-${kind}="${captureAlias(kind, id)}">${heading && `<header>${heading}</header>`}\n${inside}\n` +
      `<button type="submit">${button}</button></form>`,
    wrap: (form) =>
      `<section class="${root}" lang="${escapeHtml(lang)}"><style>${captureCss(root, onSlide)}</style>${form}</section>`,
  };
}

function captureCss(root: string, onSlide?: SlideRoom): string {
  const css = [
    // The button's own words have another colour, so its ground can't be mixed with that.
    `&{--a:${PAGE_ACCENT};--b:var(--lx-doc-link,var(--lx-slide-accent,#0c716b));--on:oklch(from var(--b) clamp(0,(.66 - l)*1000,1) 0 0);` +
      '--rule:color-mix(in srgb,currentColor 16%,transparent);--edge:color-mix(in srgb,currentColor 55%,transparent);' +
      'container-type:inline-size;line-height:1.45;text-align:start}',
    '& form{box-sizing:border-box;margin:0;padding:1.5em;border:1px solid var(--rule);border-radius:.75em}',
    '& :where(header,h3,p,fieldset,legend,.field){margin:0;padding:0;border:0;min-width:0}',
    '& header{margin-bottom:1.5em}',
    '& h3{font-size:1.3em;line-height:1.25}',
    '& header p{margin-top:.4em;opacity:.8}',
    '& :is(fieldset,.field){margin-bottom:1.4em;break-inside:avoid}',
    '& :is(legend,.name){display:block;margin-bottom:.45em;font-weight:600}',
    '& .n{margin-inline-end:.45em;color:var(--a);font-variant-numeric:tabular-nums}',
    '& .req{color:var(--a)}',
    // A choice is pressed anywhere on its line.
    '& .choice{display:flex;align-items:baseline;gap:.65em;padding:.5em .75em;border:1px solid transparent;border-radius:.5em;cursor:pointer}',
    '& .choice:hover{background:color-mix(in srgb,var(--a) 8%,transparent)}',
    '& .choice:has(:checked){border-color:var(--a);background:color-mix(in srgb,var(--a) 11%,transparent)}',
    '& :is([type=radio],[type=checkbox]){flex:none;width:1.1em;height:1.1em;margin:0;translate:0 .15em;accent-color:var(--a)}',
    '& .field>:is(textarea,input){box-sizing:border-box;display:block;width:100%;min-height:2.6em;padding:.5em .75em;border:1px solid var(--edge);border-radius:.5em;background:transparent;color:inherit;font:inherit}',
    '& textarea{min-height:6em;resize:vertical}',
    '& .field>:is([type=number],[type=date],[type=time],[type=tel]){max-width:16em}',
    '& button{min-height:2.75em;padding:.5em 1.4em;border:0;border-radius:.5em;background:var(--b);color:var(--on);font:inherit;font-weight:600;cursor:pointer}',
    '& button:hover{background:color-mix(in oklab,var(--b) 88%,currentColor)}',
    '& :is(input,textarea,button):focus-visible{outline:.15em solid var(--a);outline-offset:.15em}',
    '& [data-lx-capture-status]{margin:1em 0 0}',
    '@container (max-width:26em){& form{padding:1em}}',
    // On a slide it keeps to its box, and a long one is scrolled.
    ...(onSlide ? slideCss(onSlide) : []),
    '@media print{& button{display:none}}',
  ];
  return css.join('').replaceAll('&', `.${root}`);
}

/** What has to fit, and the height of the room by its width. */
interface SlideRoom {
  inside: string;
  ratio: number;
}

/** Questions stand in columns, and many are set smaller. */
function slideCss({ inside, ratio }: SlideRoom): string[] {
  const count = (part: RegExp) => inside.match(part)?.length ?? 0;
  const items = count(/<fieldset|<div class="field"/g);
  const columns = items > 8 ? 3 : items > 2 ? 2 : 1;
  const broken = [...inside.matchAll(/<span[^>]*>([^<]*)/g)].filter(([, text]) => text!.length > 110 / columns);
  const tall =
    items * 3.3 +
    count(/class="choice"/g) * 2.05 +
    count(/<input id/g) * 2.6 +
    count(/<textarea/g) * 6 +
    broken.length * 1.45;
  // The fullest column has to fit. A slide's text is 2.2 hundredths of its width, of which a spot takes most.
  const fullest = (tall * Math.ceil(items / columns)) / items;
  const size = (88 * ratio) / (fullest + 8) / 2.2;
  return [
    `&{height:100%;overflow:auto;font-size:${Math.round(Math.min(0.72, Math.max(0.42, size)) * 100) / 100}em}`,
    `& form{padding:0 0 .3em;border:0;columns:${columns};column-gap:2.5em}`,
    '& .choice{padding-block:.3em}',
    '& header{column-span:all}',
  ];
}
