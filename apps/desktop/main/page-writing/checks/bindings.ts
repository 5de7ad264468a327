// What a page's markers are bound to, as far as its text tells.
import { type Document, elementsIn, parsePage, textOf } from '../source/page-tree.ts';
import { pageRule } from './rule.ts';
import { blockAfter, parseBootSources } from './script-text.ts';

/**
 * One marker that can't come alive, with what describeDeadBinding needs to name it.
 */
export interface DeadBinding {
  tag: string;
  id: string;
  attr: string;
  value: string;
  /** "expression" when the value is one instead of a path; with any other, nothing defines it. */
  reason: string;
}

/**
 * A script without a type runs as well, which scriptCorpus checks for itself. Other types, such as
 * JSON, are data and stay out.
 */
const RUN_TYPES = new Set(['text/javascript', 'application/javascript', 'module', 'text/ecmascript']);
/**
 * How many characters sourceAliases reads from the opening brace on. Names that stand further back
 * are not found.
 */
const MOST_SCANNED = 20_000;

/** All that the page runs: its scripts, then its handlers. */
export function scriptCorpus(page: Document): string {
  const scripts = elementsIn(page, 'script').filter(
    ({ attribs }) => attribs.type === undefined || RUN_TYPES.has(attribs.type.toLowerCase()),
  );
  // Any attribute whose name begins with "on" counts as a handler, in large or small letters.
  const handlers = elementsIn(page, '*').flatMap(({ attribs }) =>
    Object.entries(attribs).flatMap(([name, value]) => (/^on/i.test(name) ? value : [])),
  );
  // Each text starts on a line of its own, so that a line comment or a last word in one can't run
  // into the next.
  return [...scripts.map(textOf), ...handlers].map((text) => `\n${text}`).join('');
}

/** The names of the data sources that the page's boot declares. */
export function sourceAliases(script: string): Set<string> {
  const aliases = new Set<string>();
  // From the brace after "lxDataSources:" the text is walked with a count of open braces, and only
  // names at depth 1 are sources. In "{ answers: { inner: {} } }", "answers" is taken, and
  // "inner", at depth 2, is not.
  const key = /lxDataSources\s*:/.exec(script);
  const open = key ? script.indexOf('{', key.index + key[0].length) : -1;
  if (open === -1) return aliases;
  const block = script.slice(open, open + MOST_SCANNED);
  // Sticky, so that it matches at the given place or not at all. A quote before the name has to be
  // closed by the same one after it; a computed key such as ["no"] doesn't match.
  const name = /(["'`]?)([A-Za-z_$][\w$]*)\1\s*:/y;
  let depth = 0;
  for (let at = 0; at < block.length; at++) {
    if (block[at] === '{') depth++;
    if (block[at] === '}' && --depth === 0) break;
    // A name is tried only after a space, a comma or a brace, so never from the middle of a word.
    if (depth !== 1 || !/[\s{,]/.test(block[at]!)) continue;
    name.lastIndex = at + 1;
    const found = name.exec(block);
    if (!found) continue;
    aliases.add(found[2]!);
    // Goes on right behind the colon once the loop has added its one. In "a:{" the brace is then
    // still read, and the depth stays right.
    at = name.lastIndex - 1;
  }
  return aliases;
}

/**
 * Ids are cut at 40 characters and values at 60, so that one long expression doesn't fill the
 * message.
 */
export function describeDeadBinding({ tag, id, attr, value, reason }: DeadBinding): string {
  const element = id ? `<${tag} id="${id.slice(0, 40)}">` : `<${tag}>`;
  const written = `${attr}="${value.length > 60 ? `${value.slice(0, 60)}…` : value}" on ${element}`;
  if (reason === 'expression')
    return `${written} is an expression, but the runtime reads only a model PATH — it is undefined for every model, so this element is hidden for good`;
  return `${written} binds a value nothing on this page defines (no boot data, marker or script sets it) — it stays undefined, so this element is hidden for good`;
}

/** Both hide their element while the value isn't there. */
const HIDING = ['data-lx-show', 'data-lx-if'];
/**
 * Matches "user.name" and "items[0].title". "a > 1", "!done" and "list[i]" are no paths.
 */
const PATH = /^[A-Za-z_$][\w$]*(?:\.[\w$]+|\[\d+\])*$/;
/** Made by the runtime itself. */
const ALWAYS_THERE = ['_status', 'params'];

/**
 * Gathers every name that may be defined: those of the runtime, the data sources, the keys at any
 * depth of the boot's options and the roots of model markers. Then it reports each hiding marker
 * whose root is in none of these and isn't mentioned in a script either.
 */
export const lxBindingDefined = pageRule(
  'lx-binding-defined',
  'lumivex',
  {
    description: 'What an element waits for can come.',
    forbid: 'Elements that are shown by a value which nothing on the page sets.',
  },
  (content) => {
    // Most of the work is parsing, so a page without these markers is let go on its text alone.
    if (!HIDING.some((attr) => content.includes(attr))) return [];
    const page = parsePage(content);
    const script = scriptCorpus(page);
    const boot = /LXReactiveRuntime\s*\.\s*boot\s*\(/.exec(script);
    const options = boot && blockAfter(script, boot.index);
    const defined = new Set([
      ...ALWAYS_THERE,
      ...sourceAliases(script),
      ...[...(options ?? '').matchAll(/([A-Za-z_$][\w$]*)["'`]?\s*:/g)].map(([, name]) => name!),
      ...elementsIn(page, '[data-lx-model]').map(({ attribs }) => rootOf(attribs['data-lx-model']!)),
    ]);
    // The data may be put together anywhere: any mention counts.
    const isSet = (root: string) => {
      // "$" may stand in a name but has a meaning in a pattern. The checks on both sides keep
      // "user" from being found in "username" or "$user".
      const name = root.replaceAll('$', '\\$');
      return defined.has(root) || new RegExp(`(?<![\\w$])${name}(?![\\w$])`).test(script);
    };
    return HIDING.flatMap((attr) =>
      elementsIn(page, `[${attr}]`).flatMap(({ name: tag, attribs }) => {
        const value = attribs[attr]!.trim();
        const isPath = PATH.test(value);
        // "!done" is true as long as "done" is undefined, so its element shows and nothing is
        // lost.
        const isShownWithout = value.startsWith('!') && PATH.test(value.slice(1));
        if (value === '' || isShownWithout || (isPath && isSet(rootOf(value)))) return [];
        const reason = isPath ? 'undefined' : 'expression';
        return {
          message: describeDeadBinding({ tag, id: attribs.id ?? '', attr, value, reason }),
          hint: isPath
            ? `set "${rootOf(value)}" in the boot's data or in a script, or remove ${attr}`
            : "work the value out in a script, keep it in the boot's data, and bind its path",
        };
      }),
    );
  },
);

/**
 * "user.name" gives "user", and "items[0].title" gives "items".
 */
const rootOf = (path: string) => path.trim().split(/[.[\s]/)[0]!;

export const lxSourceWritable = pageRule(
  'lx-source-writable',
  'lumivex',
  {
    description: 'What a form saves has a place to go.',
    forbid: 'Saving into a data source that can only be read, or that the page never declares.',
  },
  (content) => {
    // Without sources that can be read from the boot there is nothing to compare with, so nothing
    // is reported.
    const sources = parseBootSources(content);
    if (!sources) return [];
    // An element with a write target of its own doesn't depend on a writeKey.
    const asked = elementsIn(parsePage(content), '[data-lx-save]').filter(
      ({ attribs }) => !attribs['data-lx-write-target'],
    );
    // Each source is named once, however many elements save into it. One that is missing and one
    // that has no write key both fail the same test; the message tells them apart.
    return [...new Set(asked.map(({ attribs }) => rootOf(attribs['data-lx-save']!)))]
      .filter((alias) => alias !== '' && !sources.get(alias)?.write)
      .map((alias) => ({
        message: `data-lx-save="${alias}" saves into a data source that ${sources.has(alias) ? 'has no writeKey' : 'lxDataSources never declares'} — what people enter is sent nowhere`,
        hint: `give "${alias}" a writeKey in lxDataSources`,
      }));
  },
);
