// The program's own markers: values that are kept, and sounds that are asked for.
import { oneLine } from '#shared/text/one-line.ts';
import { pageRule } from './rule.ts';
import { blockAfter, executableJs } from './script-text.ts';

/**
 * Matches a use of a member, such as "speechSynthesis.speak", or a new utterance. The bare name
 * alone doesn't count.
 */
const SPEECH = /(?:window\s*\.\s*)?speechSynthesis\s*\.\s*\w+|new\s+SpeechSynthesisUtterance/g;

export const noSpeechSynthesis = pageRule(
  'no-speech-synthesis',
  'lumivex',
  {
    description: 'Speech is asked for, and comes in a chosen voice.',
    forbid: "Speaking with the voice of the reader's own computer.",
  },
  (content) => {
    const blank = (text: string) => ' '.repeat(text.length);
    // Comments are blanked before counting, so that a mention in one isn't taken for a call. Two
    // slashes right after a colon don't begin a comment, or the rest of a line would vanish behind
    // "https:".
    const told = content.replace(/<!--[\s\S]*?-->|\/\*[\s\S]*?\*\/|(?<!:)\/\/[^\n]*/g, blank);
    const calls = told.match(SPEECH)?.length ?? 0;
    if (calls === 0) return [];
    return [
      {
        message: `the page speaks with the reader's own OS voice (${calls} call${calls > 1 ? 's' : ''}) instead of asking for audio`,
        hint: 'delete it and write an <audio data-lx-audio="speech" data-lx-transcript="…"> (or "dialogue" with data-lx-transcript-turns) — the build synthesizes a chosen voice',
      },
    ];
  },
);

/**
 * The value ends at the same kind of quote that opened it, so the other kind may stand inside.
 */
const BOUND = /\sdata-lx-(?:model|text|show|if|each|save|from|dataset|attr|class)\s*=\s*(["'])(.*?)\1/g;
/**
 * Sorts out roots that are no plain name, such as the "!done" of a negated marker.
 */
const IDENTIFIER = /^[A-Za-z_$][\w$]*$/;
/** Made by the runtime itself. */
const ALWAYS_THERE = new Set(['_status', 'params']);

/**
 * Works on the text of the page: it takes the first "data" after the boot's opening bracket, reads
 * the block that follows and compares its keys with the roots of the markers. Without a boot or
 * such a block it reports nothing.
 */
export const lxModelRootDeclared = pageRule(
  'lx-model-root-declared',
  'lumivex',
  {
    description: 'What markers are bound to is declared when the page starts.',
    forbid: 'Markers bound to values that the page never declares.',
  },
  (content) => {
    const boot = /LXReactiveRuntime\s*\.\s*boot\s*\(/.exec(content);
    const data = boot ? content.indexOf('data', boot.index + boot[0].length) : -1;
    const block = data === -1 ? null : blockAfter(content, data);
    if (block === null) return [];
    // Keys count at any depth of the block, not only at its top.
    const declared = new Set(
      [...block.matchAll(/(["'`]?)([A-Za-z_$][\w$]*)\1\s*:/g)].map(([, , name]) => name!),
    );
    // Only the part before the first dot, bracket or space has to be declared: "quiz.answers[0]"
    // asks for "quiz".
    const roots = [...content.matchAll(BOUND)].map(([, , value = '']) => value.trim().split(/[.[\s]/)[0]!);
    return [...new Set(roots)]
      .filter((root) => IDENTIFIER.test(root) && !ALWAYS_THERE.has(root) && !declared.has(root))
      .map((root) => ({
        message: `markers bind to model root "${root}" but boot({ data }) never declares it — the DOM wiring will create its own empty object and anything set there is lost`,
        hint: `add "${root}" to the boot's data object with every field the markers use (e.g. data: { ${root}: { … } })`,
      }));
  },
);

export const lxModelOneWriter = pageRule(
  'lx-model-one-writer',
  'lumivex',
  {
    description: 'A bound field is written by its marker alone.',
    forbid: 'A script that writes a field which a marker writes, too.',
  },
  (content) => {
    // The bound fields by their root. An empty name stands for a marker that is bound to the root
    // itself.
    const fields = new Map<string, Set<string>>();
    for (const [, root, field] of content.matchAll(
      /data-lx-model\s*=\s*["']\s*([A-Za-z_$][\w$]*)(?:\.([A-Za-z_$][\w$]*))?/g,
    ))
      fields.set(root!, (fields.get(root!) ?? new Set()).add(field ?? ''));
    if (fields.size === 0) return [];
    const js = executableJs(content);
    return [...fields].flatMap(([root, bound]) => {
      // Finds "app.data.quiz.name = input.value" for the root "quiz". The look ahead after "="
      // leaves out comparisons and arrows, and the right side is followed only to the next
      // semicolon or line end.
      const writes = new RegExp(
        `\\.\\s*${root.replaceAll('$', '\\$')}\\s*(?:\\.\\s*([A-Za-z_$][\\w$]*)|\\[[^\\]\\n]*\\])\\s*=(?![=>])[^;\\n]*?\\.\\s*(?:value|checked)\\b`,
        'g',
      );
      // A write with brackets, as in "quiz[key] = box.checked", doesn't tell its field, so it
      // counts against any marker of this root.
      const hits = [...js.matchAll(writes)].filter(([, field]) => field === undefined || bound.has(field));
      if (hits.length === 0) return [];
      // The first write serves as the example for all of them; their number goes along in count.
      const sample = oneLine(hits[0]![0]).slice(0, 80);
      return {
        message: `inputs bound with data-lx-model="${root}.…" are ALSO written by the page script (\`${sample}\`) — the marker sets the field first, so the script sees it as already answered`,
        hint: `keep ONE writer for "${root}": either drop data-lx-model from those inputs, or delete the script's assignment and only read app.data.${root} in the handler`,
        count: hits.length,
      };
    });
  },
);

/**
 * Quoted values are passed over whole, so a ">" inside one doesn't end the tag.
 */
const TAG = /<[a-z][a-z\d-]*((?:"[^"]*"|'[^']*'|[^"'>])*)>/gi;
/**
 * The value lands in one of three groups, for double quotes, single quotes or none. Without a
 * value all three stay undefined, and the message shows "?".
 */
const ASKED = /\sdata-lx-audio(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]+)))?/i;

/** Only of use on a page whose sounds have been made: before that, every marker waits for its own. */
export const lxAudioUnresolved = pageRule(
  'lx-audio-unresolved',
  'lumivex',
  {
    category: 'semantic',
    description: 'Every data-lx-audio element ends up with a playable source.',
    forbid: 'An audio element that asked for a sound and never received one — it renders as a dead control.',
  },
  (content) =>
    [...content.matchAll(TAG)].flatMap(([, attributes = '']) => {
      const asked = ASKED.exec(attributes);
      if (!asked) return [];
      const kind = (asked[1] ?? asked[2] ?? asked[3] ?? '').trim().toLowerCase();
      // A recorder has no sound to wait for. An empty src doesn't count as a source.
      if (kind === 'record' || /\bsrc\s*=\s*(?:"[^"]+"|'[^']+'|[^\s"'>]+)/i.test(attributes)) return [];
      return {
        message: `a data-lx-audio="${kind || '?'}" element has no src — the sound was requested and never arrived`,
        hint: 'the request is still on the element; fix the query/turns so it can resolve, or remove the element and whatever points at it',
      };
    }),
);
