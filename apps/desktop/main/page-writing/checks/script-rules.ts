// Scripts that do nothing, or end at their first step.
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { inlineScripts, validateInlineScripts } from './inline-scripts.ts';
import { pageRule } from './rule.ts';
import { contractShapeProblems, openQuestionProblems } from './saved-records.ts';
import { executableJs } from './script-text.ts';
import { findShadowedFunctions } from './shadowed-names.ts';

const ticked = (names: readonly string[]) => names.map((name) => `\`${name}\``).join(', ');

/**
 * All clashes of a page share one finding, so its message can name several functions.
 */
export const shadowedFunctionName = pageRule(
  'shadowed-function-name',
  'js',
  {
    description: 'A name is a function or a variable, never both in one scope.',
    forbid: 'A variable that takes the name of a function beside it.',
  },
  (content) => {
    const clashes = findShadowedFunctions(content).map(
      ({ name, assignsElement }) => `\`${name}\`${assignsElement ? ' (assigned a DOM element)' : ''}`,
    );
    if (clashes.length === 0) return [];
    return [
      {
        message: `${clashes.join(', ')} is declared as BOTH a function and a variable in the same scope — the assignment overwrites the function, so every use of that name is the value, not the function`,
        hint: 'rename one of the two (the element usually wants a name like `<thing>Button`) and keep both uses pointing at what they mean — a handler passed by this name is currently not a function, so the control it is bound to does nothing and reports no error',
      },
    ];
  },
);

const SELF_ASSIGNED_PROPS = ['textContent', 'innerText', 'innerHTML', 'value'];
/**
 * The back reference demands the same name on both sides, and the lookbehind keeps out the tail of
 * a longer name or path. The statement must end right after it: `detail.value = detail;` matches,
 * `detail.value = detail.name` and `detail.value = detail + 1` don't. Backslashes are doubled
 * because the pattern is built from a template string.
 */
const SELF_ASSIGNED = new RegExp(
  `(?<![\\w$.])([A-Za-z_$][\\w$]*)\\s*\\.\\s*(${SELF_ASSIGNED_PROPS.join('|')})\\s*=\\s*\\1(?![\\w$])[^\\S\\n]*(?=[;\\n)]|$)`,
  'g',
);

export const selfAssignedProperty = pageRule(
  'self-assigned-property',
  'js',
  {
    description: 'A value is shown by an element, never by itself.',
    forbid: 'A name that is written into one of its own properties.',
  },
  (content) => {
    // Strings and comments are already blank here, so an example quoted in a text is not taken for
    // code.
    const pairs = [...executableJs(content).matchAll(SELF_ASSIGNED)].map(
      ([, name, property]) => `${name}.${property} = ${name}`,
    );
    if (pairs.length === 0) return [];
    return [
      {
        message: `${ticked([...new Set(pairs)].sort())} writes a value into its own property — on a string it throws (and every statement after it in that function is skipped), on an element it does nothing`,
        hint: 'write the text into the ELEMENT that displays it — query it under its own name (`const detailEl = document.getElementById("…")`) and assign `detailEl.textContent = detail`. One name holds one thing: an element or a value, never both',
      },
    ];
  },
);

export const inlineScriptSyntax = pageRule(
  'inline-script-syntax',
  'js',
  { description: 'Every script of the page can be read.', forbid: 'A script with a syntax error.' },
  (content) => {
    // `broken` counts blocks, handlers and "javascript:" addresses, while `errors` holds only
    // those of blocks. With one bad handler and sound blocks, `broken` is 1 and `detail` is empty,
    // which leads to the general hint.
    const { ok, broken, errors } = validateInlineScripts(content);
    if (ok) return [];
    // Two errors at most are quoted, but the message still gives the full count: three bad blocks
    // and one bad handler are told as 4 with two details.
    const detail = errors.slice(0, 2).join(' · ');
    return [
      {
        message: `${broken} inline <script> block${broken === 1 ? ' has' : 's have'} a JavaScript syntax error${detail && ` — ${detail}`}`,
        hint: detail
          ? 'fix that exact spot so the block parses; everything else in the script is fine and must be kept — a <script> that does not parse is DELETED before the page ships, taking every feature it powered with it'
          : 're-read the file and fix the broken <script> so it parses',
      },
    ];
  },
);

/**
 * Each script is parsed by itself, and each incomplete record gives a finding of its own.
 */
export const lxSaveContractShape = pageRule(
  'lx-save-contract-shape',
  'lumivex',
  {
    description: 'Saved attempts hold what their contract asks for.',
    forbid: 'A saved attempt without the keys that every reader of it needs.',
  },
  (content) =>
    inlineScripts(content)
      .flatMap(contractShapeProblems)
      .map(({ alias, missingTop, missingInResponses, userAnswersOnAttempt }) => {
        // An empty list vanishes in `flat()`, so no blank part is joined. At least one part
        // remains, since contractShapeProblems reports only records that lack something. Entries
        // beyond the third incomplete one are left out to keep the message short.
        const parts = [
          missingTop.length > 0 ? `missing ${ticked(missingTop)}` : [],
          missingInResponses
            .slice(0, 3)
            .map(({ index, missing }) => `responses[${index}] missing ${ticked(missing)}`),
        ].flat();
        return {
          message:
            `the page saves${alias === null ? '' : ` to "${alias}"`} an assessmentEntry@v1 record that is ${parts.join('; ')} — the server rejects the whole row (400), so every attempt is lost` +
            (userAnswersOnAttempt
              ? '; `userAnswers` belongs on each responses[] entry, not on the attempt'
              : ''),
          hint: 'save the record the contract describes, built from the page\'s bound fields: { assessmentId, attemptId, revision: 1, submittedAtUtc, responses: [{ questionId: "q1", question: "<the question\'s text>", userAnswers: ["<what the student picked>"] }, …] }',
        };
      }),
);

export const lxOpenQuestionGraded = pageRule(
  'lx-open-question-graded',
  'lumivex',
  {
    description: 'Every open answer can be marked.',
    forbid: 'An open answer that is saved without a rubric, a key or a score.',
  },
  (content) => {
    // The contract is looked for in the whole page, not in each script, because
    // openQuestionProblems doesn't look at it. Without this line, answers on pages that never name
    // the contract would be reported too.
    if (!content.includes(ASSESSMENT_ENTRY_CONTRACT)) return [];
    return inlineScripts(content)
      .flatMap(openQuestionProblems)
      .map(({ questionId, declaredAs }) => ({
        message: `the response${questionId === null ? '' : ` "${questionId}"`} (${declaredAs}) is saved with no rubric, key or score — nothing can mark it, so the teacher gets the answer and never a mark`,
        hint: 'give it `isRubricBasedGrading: true`, `rubricBasedGradingCriteria` (separate criteria for what it says and how it is written, ceilings adding up to `maxScore`) and `maxScore`; omit `score` (the server writes it)',
      }));
  },
);

/** What a canvas has and a p5 sketch lacks. */
export const P5_MISSING_CANVAS2D_METHODS = [
  'arcTo',
  'beginPath',
  'bezierCurveTo',
  'clearRect',
  'closePath',
  'createLinearGradient',
  'createRadialGradient',
  'fillRect',
  'fillText',
  'lineTo',
  'measureText',
  'moveTo',
  'quadraticCurveTo',
  'setLineDash',
  'strokeRect',
  'strokeText',
];

export interface P5Calls {
  name: string;
  methods: string[];
}

/** The names by which a script reaches its sketch, with the methods that it calls there and that a sketch lacks. */
export function missingP5Calls(content: string): P5Calls[] {
  const js = executableJs(content);
  if (!/new\s+p5\s*\(/.test(js)) return [];
  const names = new Set<string>();
  // The variable that takes the instance: `const s = new p5(…)` gives `s`.
  for (const [, name] of js.matchAll(/([A-Za-z_$][\w$]*)\s*=\s*new\s+p5\s*\(/g)) names.add(name!);
  // Three forms of the first argument are told apart: `function (p)` fills `inline`, `(p) =>` or
  // `p =>` fills `plain`, and a bare name such as `sketch` fills `first`.
  for (const [, inline, plain, first] of js.matchAll(
    /new\s+p5\s*\(\s*(?:function\s*[\w$]*\s*\(\s*([A-Za-z_$][\w$]*)|\(?\s*([A-Za-z_$][\w$]*)\s*\)?\s*=>|([A-Za-z_$][\w$]*)\s*[,)])/g,
  )) {
    const own = inline ?? plain;
    if (own) names.add(own);
    // For `new p5(sketch)` the parameter stands where `sketch` is defined, as in `function
    // sketch(p)`, `sketch = function (p)` or `sketch = (p) =>`. The first such place decides.
    const declared =
      first &&
      new RegExp(
        `(?:function\\s+${first}\\s*\\(\\s*|(?<![\\w$])${first}\\s*=\\s*(?:function\\s*[\\w$]*\\s*\\(\\s*|\\(?\\s*))([A-Za-z_$][\\w$]*)`,
      ).exec(js)?.[1];
    // For `sketch = function () {…}` there is no parameter, and the pattern falls back to reading
    // the word `function` itself as the name, which is dropped here.
    if (declared && declared !== 'function') names.add(declared);
  }
  return [...names].flatMap((name) => {
    // The method must follow the name directly, so `p.lineTo(` is found and
    // `p.drawingContext.lineTo(` is not; that is the form the hint of p5Canvas2dApi asks for. A
    // `$` in the name is escaped, or it would mean the end of the text.
    const methods = P5_MISSING_CANVAS2D_METHODS.filter((method) =>
      new RegExp(`(?<![\\w$.])${name.replaceAll('$', '\\$')}\\s*\\.\\s*${method}\\s*\\(`).test(js),
    );
    return methods.length > 0 ? { name, methods } : [];
  });
}

/**
 * Gives one finding for each name of the sketch, with all its methods in it.
 */
export const p5Canvas2dApi = pageRule(
  'p5-canvas2d-api',
  'js',
  {
    description: 'A p5 sketch draws with methods that it has.',
    forbid: 'Methods of a canvas called on a p5 sketch.',
  },
  (content) =>
    missingP5Calls(content).map(({ name, methods }) => ({
      message: `the p5 sketch calls ${methods.map((method) => `${name}.${method}()`).join(', ')} — p5 has no such method, so the first call throws and the sketch stops drawing`,
      hint: `route each one through the 2D context: ${methods.map((method) => `${name}.${method}(…) → ${name}.drawingContext.${method}(…)`).join('; ')}. Change nothing else`,
    })),
);
