// Pages to begin with: the templates that come with the program or its web build, the program's own designs, and the cloud's.
import { PREVIEW_HEADERS, type SentKitSeed, shippedKitAnswer } from '../../design-kits/kit-routes.ts';
import type { KitStock } from '../../design-kits/shipped-kits.ts';
import {
  shippedTemplates,
  templateInstructions,
  templatePreview,
  templateText,
} from '../../design-kits/shipped-templates.ts';
import { json, type LocalApiAnswer, notFound } from '../answers.ts';
import type { ApiCall } from '../api-call.ts';
import { type CloudReads, passedOn } from './account.ts';
import type { WebBuildFiles } from './static-files.ts';

export interface StarterOptions {
  build: () => WebBuildFiles | null;
  /** Holds a folder for each template; the program's own unless told otherwise. */
  templatesRoot?: string;
  /** The styles and typefaces that pages link. */
  staticRoot: string;
  cloud?: CloudReads;
  /** The program's own designs, unless told otherwise. */
  stock?: KitStock;
}

/** Answers what is asked at "/templates" and below; null for any other request. */
export function templateRoute(options: StarterOptions) {
  return async (call: ApiCall): Promise<LocalApiAnswer | null> => {
    if (call.path === '/templates' && call.method === 'GET') return json(200, await shippedTemplates());
    if (!call.path.startsWith('/templates/')) return null;
    const [, slug, part] =
      /^\/templates\/([\w-]+)\/(files|preview|grounding|instructions)$/.exec(call.path) ?? [];
    if (slug && call.method === 'GET') {
      if (part === 'files') return starterFiles(options, slug, call.query.get('locale') ?? '');
      const isTold = part === 'grounding' || part === 'instructions';
      const content = isTold ? await templateInstructions(slug) : null;
      if (content !== null) return json(200, part === 'grounding' ? { hasGrounding: false } : { content });
      const body = part === 'preview' ? await templatePreview(slug, options.staticRoot) : null;
      if (body) return { status: 200, headers: PREVIEW_HEADERS, body };
    }
    // The service may offer more designs than come with the program.
    const isList = call.method === 'GET' && call.path === '/templates/popular';
    const listed = isList && options.cloud ? await designRead(options, call) : null;
    if (listed?.status === 200) return listed;
    const own = await shippedKitAnswer(call, options.staticRoot, options.stock);
    return own ?? (call.method === 'GET' ? designRead(options, call) : null);
  };
}

/** A design of the service; null when that doesn't answer. */
export function cloudKitSeed({ cloud }: Pick<StarterOptions, 'cloud'>) {
  return async (slug: string, wanted: URLSearchParams): Promise<SentKitSeed | null> => {
    const answer = await cloud?.get(`/templates/${slug}/seed?${wanted}`);
    if (answer?.status !== 200) return null;
    const seed = JSON.parse(Buffer.from(answer.body).toString('utf8')) as SentKitSeed | null;
    return seed?.faces && typeof seed.faces === 'object' ? { ...seed, slug } : null;
  };
}

/** At most one file: the starter in the first of the person's languages that it has. */
async function starterFiles(options: StarterOptions, slug: string, locale: string): Promise<LocalApiAnswer> {
  for (const language of languagesToTry(locale)) {
    const content = await starterText(options, slug, language);
    if (content !== null) return json(200, [{ name: 'index.html', relativePath: 'index.html', content }]);
  }
  return json(200, []);
}

export function languagesToTry(locale: string): string[] {
  const wanted = locale.toLowerCase().replaceAll('_', '-');
  const tries = [wanted, wanted.split('-')[0]!, 'en'];
  return [...new Set(tries)].filter((language) => /^[a-z]{2,3}(?:-[a-z\d]{2,4})?$/.test(language));
}

/** A downloaded build may have newer ones; what it lacks comes with the program. */
async function starterText({ build, templatesRoot }: StarterOptions, slug: string, language: string) {
  const built = await build()?.appFile(`starters/${slug}/${language}.html`);
  if (built?.status === 200 && built.body !== null) return new Response(built.body).text();
  return templateText(slug, language, templatesRoot);
}

async function designRead({ cloud }: StarterOptions, call: ApiCall): Promise<LocalApiAnswer> {
  if (!cloud) return notFound();
  const query = call.query.toString();
  const answer = passedOn(await cloud.get(call.path + (query && `?${query}`)));
  Object.assign(answer.headers, { 'Cache-Control': 'max-age=300', 'X-Content-Type-Options': 'nosniff' });
  // Somebody else's page: opened by its address, it would otherwise be one of the app's own.
  answer.headers['Content-Security-Policy'] = 'sandbox';
  return answer;
}
