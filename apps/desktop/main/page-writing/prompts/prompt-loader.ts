// Makes the texts that tell a model its task, from templates in files. A changed file is read again after a while.
import { existsSync, readFileSync, statSync } from 'node:fs';
import { join, resolve, sep } from 'node:path';
import { type ElementEditContext, elementEditPrompt } from './element-edit-prompt.ts';
import { expandBlocks, expandIncludes, expandVariables, type PromptVars, tidy } from './template-syntax.ts';

export interface PromptLoaderOptions {
  logger: { warn(line: string): void };
  promptsRoot: string;
  /** How long a template is trusted without a look at its file. */
  cacheTtlMs?: number;
  /** Makes the error for a name that can't be. */
  invalidTemplate?: (message: string) => Error;
}

export interface PromptLoader {
  /** Empty when the file can't be read. Throws for a name that can't be. */
  loadPromptTemplate(name: string): string;
  /**
   * Names in `skipIncludes` are matched as the include mark spells them, at every depth, and are
   * dropped without a warning.
   */
  buildPrompt(name: string, vars?: PromptVars, options?: { skipIncludes?: ReadonlySet<string> }): string;
  buildSystemPromptParts(context?: ElementEditContext): { base: string; variable: string };
  buildSystemPrompt(context?: ElementEditContext): string;
  /** Hears every template before its variables are put in. */
  setPromptComposeObserver(observe?: ComposeObserver | null): void;
}

export type ComposeObserver = (name: string, text: string) => void;

/** Beside the program's own code. */
export const PROMPTS_ROOT = join(import.meta.dirname, '../../../prompts');

const PRODUCTION_TTL_MS = 60_000;
const DEVELOPMENT_TTL_MS = 1000;

export function resolvePromptCacheTtlMs(
  envVar = 'PROMPT_CACHE_TTL_MS',
  env: NodeJS.ProcessEnv = process.env,
  logger?: { warn(line: string): void },
): number {
  const set = env[envVar];
  if (set?.trim()) {
    const ms = Number(set);
    // "0" is accepted and means a look at the file on every call; "5s" gives NaN and "-1" is
    // negative, so both end at the default below.
    if (Number.isFinite(ms) && ms >= 0) return ms;
    logger?.warn(`[prompt-cache] ignoring invalid ${envVar}=${set.slice(0, 20)}`);
  }
  return env.NODE_ENV === 'production' ? PRODUCTION_TTL_MS : DEVELOPMENT_TTL_MS;
}

interface Loaded {
  content: string;
  /**
   * Also moved forward when a look at the file finds it unchanged, so it marks the last check
   * rather than the last read.
   */
  loadedAt: number;
  mtimeMs: number;
  filePath: string;
}

/**
 * The cache and the observer belong to one loader; two loaders share neither.
 */
export function createPromptLoader(options: PromptLoaderOptions): PromptLoader {
  const { logger, invalidTemplate = (message) => new Error(message) } = options;
  const root = resolve(options.promptsRoot);
  const ttlMs = options.cacheTtlMs ?? resolvePromptCacheTtlMs(undefined, undefined, logger);
  const cache = new Map<string, Loaded>();
  let observer: ComposeObserver | null = null;

  function loadPromptTemplate(name: string): string {
    if (typeof name !== 'string' || !name.trim()) throw invalidTemplate('Missing template name');
    // A single slash is allowed, so "shared/rules" names a template in a subfolder.
    if (/\.\.|[\\\0]/.test(name)) throw invalidTemplate('Invalid template name');
    const plain = resolve(root, `${name}.md`);
    // An absolute name makes `resolve` drop the root, and this check catches it. With the
    // separator added, a sibling such as "prompts-old" doesn't pass for "prompts".
    if (!plain.startsWith(root + sep)) throw invalidTemplate('Invalid template path');

    const set = process.env.AI_PROMPT_SET || 'default';
    // The set is read from the environment on each call, so it is part of the key: after a switch,
    // the other set's text isn't returned.
    const key = `${set}:${name}`;
    const known = cache.get(key);
    if (known && Date.now() - known.loadedAt < ttlMs) return known.content;
    const ofDevice = join(root, 'device', `${name}.md`);
    const filePath = set === 'device' && existsSync(ofDevice) ? ofDevice : plain;
    if (known) {
      try {
        // The path is compared too, because a device file may have appeared or gone since the last
        // load, and then the other file has to be read.
        if (filePath === known.filePath && statSync(filePath).mtimeMs === known.mtimeMs) {
          known.loadedAt = Date.now();
          return known.content;
        }
      } catch {
        logger.warn('[prompt-cache] stat failed; reloading');
      }
    }
    try {
      const content = readFileSync(filePath, 'utf8').trim();
      cache.set(key, { content, loadedAt: Date.now(), mtimeMs: timeOf(filePath), filePath });
      return content;
    } catch {
      logger.warn('[prompt-loader] file unavailable; using empty string');
      // A failure isn't cached, so the next call tries the file again.
      return '';
    }
  }

  function timeOf(filePath: string): number {
    try {
      return statSync(filePath).mtimeMs;
    } catch {
      logger.warn('[prompt-cache] stat after read failed');
      // The current time will hardly equal the file's real one, so the next check after the TTL
      // reads the file again.
      return Date.now();
    }
  }

  const buildPrompt: PromptLoader['buildPrompt'] = (name, vars = {}, { skipIncludes } = {}) => {
    const template = loadPromptTemplate(name);
    if (!template) return '';
    const include = { load: loadPromptTemplate, skip: skipIncludes, warn: (line: string) => logger.warn(line) };
    // Includes come first, so that conditions inside included templates are settled too. Variables
    // come last, so marks inside their values are never taken for includes or blocks.
    const composed = expandBlocks(expandIncludes(template, name, include), vars);
    try {
      observer?.(name, tidy(composed));
    } catch {
      logger.warn('[prompt-compose] observer failed');
    }
    // Tidied once more, since a variable without a text leaves a gap: "a\n\n{{x}}\n\nb" would
    // otherwise keep four line breaks in a row.
    return tidy(expandVariables(composed, vars));
  };
  const buildSystemPromptParts = (context?: ElementEditContext) => elementEditPrompt(buildPrompt, context);

  return {
    loadPromptTemplate,
    buildPrompt,
    buildSystemPromptParts,
    buildSystemPrompt(context) {
      const { base, variable } = buildSystemPromptParts(context);
      return variable ? `${base}\n\n${variable}` : base;
    },
    setPromptComposeObserver: (observe) => {
      // There is one place for an observer: a new one replaces the last, and null or nothing
      // removes it.
      observer = observe ?? null;
    },
  };
}
