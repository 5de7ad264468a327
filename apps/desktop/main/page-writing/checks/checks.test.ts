/*
 * Runs the checks of a page's scripts on small pieces of markup and code, and compares the whole
 * result each time. The cases pair what has to be reported with something close to it that must
 * pass, such as a broken handler beside one that merely stands in a comment. The functions are
 * called directly with text or a parsed page, and the cases share no state, so their order doesn't
 * matter.
 */
import { expect, test } from 'vitest';
import { parsePage } from '../source/page-tree.ts';
import { scriptCorpus, sourceAliases } from './bindings.ts';
import { validateInlineScripts } from './inline-scripts.ts';
import { contractShapeProblems, openQuestionProblems } from './saved-records.ts';
import { describeSyntaxError } from './script-syntax.ts';
import { findShadowedFunctions } from './shadowed-names.ts';

// Null means that the code can be parsed, be it as a script or as a module. Columns count from
// zero: in "  let b = ;" the semicolon has ten characters before it.
test.each([
  ['await load()', null],
  ['import x from "y"', null],
  ['let a = 1;\n  let b = ;', 'Unexpected token (line 2, col 10): let b = ;'],
])('syntax of %j', (script, error) => {
  expect(describeSyntaxError(script)).toBe(error);
});

// The numbers are the broken pieces and the errors listed for them. A broken script raises both,
// while a broken handler or javascript: link raises only the first. Scripts with a src, of a data
// type or without content don't count.
test.each([
  ['<script src="a.js">)</script><script type="application/json">{</script><script> </script>', 0, 0],
  ['<script>if (</script><p onclick="return go()">x</p>', 1, 1],
  ['<p onclick="go(">x</p><!-- <p onclick="("> --><textarea><p onclick="("></textarea>', 1, 0],
  ['<a href="javascript:">a</a><a href="javascript:go(">b</a><a href="x:(">c</a>', 1, 0],
  ['<p onclick="say(&quot;a&quot;)">x</p>', 0, 0],
])('scripts in %j', (html, broken, errors) => {
  const check = validateInlineScripts(html);
  expect([check.broken, check.errors.length, check.ok, check.html]).toEqual([broken, errors, !broken, html]);
});

// A var in a block belongs to the function or script around it, so it meets the function "check".
// One that repeats the parameter "a" takes no function away and isn't reported.
test('a function that a variable of the same name takes away', () => {
  const html = `<script>function check() {} { var check = 1 } function f(a) { var a }
    var check = document.getElementById('c');</script><script>const g = () => { function h() {} var h; }</script>`;
  expect(findShadowedFunctions(html)).toEqual([
    { name: 'check', assignsElement: true },
    { name: 'h', assignsElement: false },
  ]);
});

test('saved records that the service would refuse, and open questions that nobody can mark', () => {
  const record = (more: string) => `app.save("quiz", { schemaContract: "assessmentEntry@v1", ${more} })`;
  const whole = 'assessmentId: 1, attemptId: 2, revision: 1, submittedAtUtc: now,';
  // A variable in place of the list, or of the whole record, can't be looked into and gives no
  // problem.
  expect(contractShapeProblems(record(`${whole} responses: list`))).toEqual([]);
  expect(contractShapeProblems('app.save("quiz", record)')).toEqual([]);
  // Only the first response is reported, as the spread in the second may bring the fields that it
  // lacks.
  expect(
    contractShapeProblems(record(`${whole} userAnswers: [], responses: [{ questionId: "q" }, {...r}]`)),
  ).toEqual([
    {
      alias: 'quiz',
      missingTop: [],
      missingInResponses: [{ index: 0, missing: ['question', 'userAnswers'] }],
      userAnswersOnAttempt: true,
    },
  ]);
  const open = '({ questionId: "q1", userAnswers: [a], answerType: "Essay" })';
  expect(openQuestionProblems(open)).toEqual([{ questionId: 'q1', declaredAs: 'answerType: "Essay"' }]);
  // The same question passes once the script sets a score somewhere.
  expect(openQuestionProblems(`${open}; r.score = 3`)).toEqual([]);
});

test('what a page runs, and the data sources that it declares', () => {
  const page = parsePage('<script type="x">a</script><script>b</script><p onclick="c">');
  expect(scriptCorpus(page)).toBe('\nb\nc');
  // "inner" lies too deep, "later" comes after the closing brace, and "no" is a computed key, so
  // two names remain.
  const boot = `boot({ lxDataSources: { answers: { writeKey: 'k', inner: {} }, 'prices': {}, ["no"]: 1 } , later: {} })`;
  expect([...sourceAliases(boot)]).toEqual(['answers', 'prices']);
});
