/*
 * Runs small HTML pages through the validation rules and compares the exact wording of what is
 * found. Each row of the main table goes through `check`, which hands the page to `runValidation`
 * as an `html` file and keeps the findings. Two further tests cover a rule that needs another
 * category than the default one, and the script helpers that blank out strings and comments. The
 * messages are compared as whole sentences, so a change of wording in a rule has to be made here
 * too.
 */
import { expect, test } from 'vitest';
import { executableJs, parseBootSources, stripJsStringsAndComments } from './script-text.ts';
import { runValidation } from './validation.ts';

/**
 * With `categories` left out, the default of `runValidation` applies, which is `page` alone.
 */
const check = (content: string, categories?: string[]) =>
  runValidation({ path: 'a.html', content, ext: 'html' }, categories).findings;
const script = (code: string) => `<script>${code}</script>`;

// Each row holds the rule that must speak, the page, and all messages expected, in order. The
// whole table of rules runs on each page, so a page must break just the one rule it is meant for.
// Counts in messages come from the page: in `<!-- a --><!-- b <p>c` the unclosed part `<!-- b
// <p>c` is 11 characters long, its opening mark included.
test.each<[string, string, string[]]>([
  ['nothing', '<p>fine</p>', []],
  ['inline-script-syntax', '<p onclick="(">', ['1 inline <script> block has a JavaScript syntax error']],
  [
    'no-unterminated-comment',
    '<!-- a --><!-- b <p>c',
    [
      'an HTML comment is opened and never closed (2 `<!--` vs 1 `-->`); everything after it — about 11 characters — is swallowed and will not render',
    ],
  ],
  ['duplicate-id', script(`a; id = "x"; id = "x"`), ['id "x" appears 2 times — an id must be unique']],
  [
    'self-assigned-property',
    script('detail.textContent = detail; other.value = others; b.value = b'),
    [
      '`b.value = b`, `detail.textContent = detail` writes a value into its own property — on a string it throws (and every statement after it in that function is skipped), on an element it does nothing',
    ],
  ],
  [
    'p5-canvas2d-api',
    script(
      'const ctx = c.getContext(kind); ctx.fillRect(0, 0, 1, 1); new p5((s) => { s.draw = () => { s.fillText(t, 1, 1); s.rect(0) } })',
    ),
    [
      'the p5 sketch calls s.fillText() — p5 has no such method, so the first call throws and the sketch stops drawing',
    ],
  ],
  [
    'lx-model-root-declared',
    `<b data-lx-text="form.name"></b><i data-lx-show="_status.x"></i>${script('LXReactiveRuntime.boot({ data: { quiz: { a: 1 } } })')}`,
    [
      'markers bind to model root "form" but boot({ data }) never declares it — the DOM wiring will create its own empty object and anything set there is lost',
    ],
  ],
  [
    'lx-model-one-writer',
    `<input data-lx-model="quiz.q1">${script('app.data.quiz.q1 = el.value; app.data.quiz.q2 = el.value; app.data.quiz[i] = box.checked')}`,
    [
      'inputs bound with data-lx-model="quiz.…" are ALSO written by the page script (`.quiz.q1 = el.value`) — the marker sets the field first, so the script sees it as already answered',
    ],
  ],
  [
    'lx-binding-defined',
    `<input data-lx-model="quiz.a"><i data-lx-show="quiz.a"></i><i data-lx-show="_status.x"></i><i data-lx-if="late.x"></i>
    <i data-lx-show="!gone.by"></i><i data-lx-show="early.x"></i>
    <p id="end" data-lx-show="quiz.a > 1"></p><p data-lx-if="gone.by"></p>${script('const data = { early: {} }; app.data.late = {}')}`,
    [
      'data-lx-show="quiz.a > 1" on <p id="end"> is an expression, but the runtime reads only a model PATH — it is undefined for every model, so this element is hidden for good',
      'data-lx-if="gone.by" on <p> binds a value nothing on this page defines (no boot data, marker or script sets it) — it stays undefined, so this element is hidden for good',
    ],
  ],
  [
    'lx-source-writable',
    `<a data-lx-save="a"></a><a data-lx-save="b"></a><a data-lx-save="c"></a><a data-lx-save="d" data-lx-write-target="k"></a>
    ${script("go({ lxDataSources: { a: { writeKey: 'k' }, b: { readKey: 'k' } } })")}`,
    [
      'data-lx-save="b" saves into a data source that has no writeKey — what people enter is sent nowhere',
      'data-lx-save="c" saves into a data source that lxDataSources never declares — what people enter is sent nowhere',
    ],
  ],
  [
    'no-speech-synthesis',
    '<p>speechSynthesis.speak</p><!-- speechSynthesis.speak -->',
    ["the page speaks with the reader's own OS voice (1 call) instead of asking for audio"],
  ],
  [
    'csp-no-external-send',
    script(
      'fetch("https://a.example/x"); fetch("https://a.example/y"); fetch("/own"); fetch("http://app.localhost:1/"); x.open("GET", "//a.example/")',
    ),
    [
      'fetch to off-domain host a.example — a cross-origin request; user data must never be sent outside *.localhost',
      'XHR to off-domain host a.example — a cross-origin request; user data must never be sent outside *.localhost',
    ],
  ],
])('%s', (rule, content, messages) => {
  // `runValidation` swallows what a rule throws, so a broken rule shows up here as a missing
  // message and not as an error.
  const findings = check(content);
  expect(findings.map(({ message }) => message)).toEqual(messages);
  // For the row without findings this loop has no turns, which is why its first column can be a
  // plain word and not the name of a rule.
  for (const finding of findings) expect(finding.rule).toBe(rule);
});

test('a sound that never came is told only on a finished page', () => {
  // Just the first element is to be told: the second is no audio element, and the third has an
  // address in `data-src`. The kind is written `Speech` here and comes back in lower case.
  const page =
    '<audio data-lx-audio="Speech"></audio><i data-lx-audio=record></i><audio data-lx-audio data-src="a">';
  expect(check(page)).toEqual([]);
  // A list that is passed in replaces the default one. Naming a category twice changes nothing,
  // since `runValidation` makes a set of the names and goes through the rules once.
  expect(check(page, ['semantic', 'semantic']).map(({ message }) => message)).toEqual([
    'a data-lx-audio="speech" element has no src — the sound was requested and never arrived',
  ]);
});

test('what a page runs keeps its places while strings and comments are blank', () => {
  // Holds an escaped quote, both kinds of comment and a string that is never closed. The quotes,
  // line breaks and code must stay, and the four characters `x\"y` become four blanks.
  const js = `a = "x\\"y"; // b\n/* c\n*/ d = 'e`;
  const bare = stripJsStringsAndComments(js);
  expect(bare).toBe(`a = "    ";     \n    \n   d = ' `);
  // Equal length keeps an offset found in the blanked text valid in the original.
  expect(bare).toHaveLength(js.length);
  // The handler stands before the script in the page but comes after it in the result, and the
  // script with a foreign `type` is left out.
  expect(executableJs(`<p onclick='go()'>${script('run("x")')}<script type="text/x">no</script>`)).toBe(
    '\nrun(" ")\ngo()',
  );
  // A key counts as present even when its value is a variable, as `readKey: x` shows. The name
  // itself is kept just for a `writeKey` written as a string, and quoted and bare source names are
  // read alike.
  expect([...parseBootSources(`lxDataSources: { a: { writeKey: 'k' }, "b": { readKey: x } }`)!]).toEqual([
    ['a', { read: false, write: true, writeKey: 'k' }],
    ['b', { read: true, write: false, writeKey: null }],
  ]);
});
