// The marks in a template: other templates that it takes in, parts that stand only under a condition, and variables.
//   {{> shared/rules }}   {{#if doc}}…{{/if}}   {{#unless doc}}…{{/unless}}   {{title}}

export type PromptVars = Readonly<Record<string, unknown>>;

/** Between what stays the same from call to call and what changes. */
export const LX_CACHE_BOUNDARY = '<<<LX_CACHE_BOUNDARY>>>';

const INCLUDE = /\{\{> *([\w./-]+) *\}\}/g;
const MOST_DEPTH = 10;
const MOST_PASSES = 32;

export interface IncludeOptions {
  /** A template's text; empty when it has none. Throws for a name that can't be. */
  load: (name: string) => string;
  skip?: ReadonlySet<string>;
  warn: (line: string) => void;
}

/** Takes in the templates that a text names, and those that they name. */
export function expandIncludes(
  text: string,
  name: string,
  options: IncludeOptions,
  path: ReadonlySet<string> = new Set([name]),
): string {
  const { load, skip, warn } = options;
  if (path.size - 1 > MOST_DEPTH) {
    warn(`[prompt-include] max depth exceeded expanding "${name}"`);
    return text;
  }
  const leaveOut = (what: string, included: string) => {
    warn(`[prompt-include] ${what} "${included}" (via "${name}")`);
    return '';
  };
  return text.replace(INCLUDE, (_, included: string) => {
    if (skip?.has(included)) return '';
    if (path.has(included)) return leaveOut('cycle detected:', included);
    let content: string;
    try {
      content = load(included);
    } catch {
      return leaveOut('rejected include', included);
    }
    if (!content) return leaveOut('missing include', included);
    return expandIncludes(content, included, options, new Set([...path, included]));
  });
}

/** The inner parts are settled first. A mark without its partner stays. */
export function expandBlocks(text: string, vars: PromptVars): string {
  const settle = (before: string, word: 'if' | 'unless', isKept: (value: unknown) => boolean) => {
    const block = new RegExp(
      `\\{\\{#${word}\\s+(\\w+)\\}\\}((?:(?!\\{\\{#${word}\\s+\\w+\\}\\})[\\s\\S])*?)\\{\\{/${word}\\}\\}`,
      'g',
    );
    let after = before;
    for (let pass = 0; pass < MOST_PASSES; pass++) {
      const next = after.replace(block, (_, name: string, content: string) =>
        isKept(settingOf(vars, name)) ? content : '',
      );
      if (next === after) break;
      after = next;
    }
    return after;
  };
  return settle(settle(text, 'if', Boolean), 'unless', (value) => !value);
}

/** Only texts are put in, and what they hold isn't read again. */
export function expandVariables(text: string, vars: PromptVars): string {
  return text.replace(/\{\{(\w+)\}\}/g, (_, name: string) => {
    const value = settingOf(vars, name);
    return typeof value === 'string' ? value : '';
  });
}

export function tidy(text: string): string {
  return text.replace(/\n{3,}/g, '\n\n').trim();
}

/** Without a boundary all of a text may change. */
export function splitAtCacheBoundary(text: string): { stable: string; variable: string } {
  const at = text.indexOf(LX_CACHE_BOUNDARY);
  if (at === -1) return { stable: '', variable: text };
  return {
    stable: text.slice(0, at).trimEnd(),
    variable: text.slice(at + LX_CACHE_BOUNDARY.length).trimStart(),
  };
}

function settingOf(vars: PromptVars, name: string): unknown {
  return Object.hasOwn(vars, name) ? vars[name] : undefined;
}
