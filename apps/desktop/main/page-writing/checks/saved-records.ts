// What a page's script saves of an assessment: whether the record holds what its contract asks for, and whether somebody
// can mark the open questions in it.
import type { AnyNode } from 'acorn';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { scriptTree } from './script-syntax.ts';
import { literalKeys, literalString, walk } from './syntax-walk.ts';

export interface ContractShapeProblem {
  /** Where the record goes, if that is written out. */
  alias: string | null;
  missingTop: string[];
  missingInResponses: { index: number; missing: string[] }[];
  /**
   * Told only beside missing keys; a record that lacks nothing is not a problem, even with this
   * set.
   */
  userAnswersOnAttempt: boolean;
}

export interface OpenQuestionProblem {
  questionId: string | null;
  /** Why it is open. */
  declaredAs: string;
}

const REQUIRED_TOP = ['assessmentId', 'attemptId', 'revision', 'submittedAtUtc', 'responses'];
const REQUIRED_RESPONSE = ['questionId', 'question', 'userAnswers'];
const SCORING_KEYS = new Set(['score', 'correctAnswers', 'isRubricBasedGrading', 'rubricBasedGradingCriteria']);
const OPEN_ANSWER_TYPES = new Set(['open', 'open-ended', 'essay', 'free-text', 'long-text', 'text']);
const OPEN_INTERACTION_TYPES = new Set([
  'essay',
  'extended-text',
  'open-response',
  'free-response',
  'long-answer',
]);

/**
 * Judges the records written out in a `save` call. One whose keys can't be read there, or whose
 * `schemaContract` is another, is passed over and not reported as incomplete.
 */
export function contractShapeProblems(script: string): ContractShapeProblem[] {
  const problems: ContractShapeProblem[] = [];
  walk(scriptTree(script), (node) => {
    const record = savedRecord(node);
    const keys = literalKeys(record?.value);
    if (!record || !keys || literalString(keys.get('schemaContract')) !== ASSESSMENT_ENTRY_CONTRACT) return;
    const missingTop = REQUIRED_TOP.filter((key) => !keys.has(key));
    const responses = keys.get('responses');
    // A list that is built elsewhere, such as by a call or in a variable, counts as empty here:
    // the key `responses` is present, and its entries stay unjudged.
    const written = responses?.type === 'ArrayExpression' ? responses.elements : [];
    const missingInResponses = written.flatMap((response, index) => {
      // A hole in the array is null in the tree, hence the fallback. Entries without readable keys
      // count as complete. For `[x, { questionId, question }]` the result is index 1 with
      // `userAnswers` missing, since the index is that of the written array.
      const own = literalKeys((response ?? undefined) as AnyNode | undefined);
      const missing = own ? REQUIRED_RESPONSE.filter((key) => !own.has(key)) : [];
      return missing.length > 0 ? { index, missing } : [];
    });
    if (missingTop.length + missingInResponses.length === 0) return;
    const userAnswersOnAttempt = keys.has('userAnswers');
    problems.push({ alias: record.alias, missingTop, missingInResponses, userAnswersOnAttempt });
  });
  return problems;
}

/**
 * Collects objects that look like answers to open questions, then drops the whole list if the
 * script assigns a scoring key anywhere. The decision has to wait for the end of the walk, because
 * such an assignment may come after the object it completes.
 */
export function openQuestionProblems(script: string): OpenQuestionProblem[] {
  const tree = scriptTree(script);
  const problems: OpenQuestionProblem[] = [];
  let marksItself = false;
  walk(tree, (node) => {
    if (node.type === 'AssignmentExpression' && SCORING_KEYS.has(memberName(node.left) ?? ''))
      marksItself = true;
    const keys = literalKeys(node);
    if (!keys?.has('questionId') || !keys.has('userAnswers')) return;
    // One scoring key is enough to count as markable.
    if ([...SCORING_KEYS].some((key) => keys.has(key))) return;
    const declaredAs =
      openAs(keys, 'answerType', OPEN_ANSWER_TYPES) ?? openAs(keys, 'interactionType', OPEN_INTERACTION_TYPES);
    if (declaredAs) problems.push({ questionId: literalString(keys.get('questionId')), declaredAs });
  });
  return marksItself ? [] : problems;
}

/** The second argument of a call of `something.save(…)`. */
function savedRecord(node: AnyNode): { alias: string | null; value: AnyNode } | null {
  if (node.type !== 'CallExpression' || node.callee.type !== 'MemberExpression') return null;
  const { property, computed } = node.callee;
  const [alias, value] = node.arguments;
  // A computed `store["save"](…)` is passed over, and so is a call with fewer than two arguments.
  if (computed || property.type !== 'Identifier' || property.name !== 'save' || !value) return null;
  return { alias: literalString(alias), value };
}

/**
 * Reads both `entry.score` and `entry["score"]`. A private `#score` or a target that is no member
 * gives null.
 */
function memberName(node: AnyNode): string | null {
  if (node.type !== 'MemberExpression') return null;
  if (!node.computed) return node.property.type === 'Identifier' ? node.property.name : null;
  return literalString(node.property);
}

/**
 * Compares without case or outer spaces but tells the value as written: "Essay" matches `essay`
 * and gives `answerType: "Essay"`.
 */
function openAs(keys: Map<string, AnyNode>, key: string, open: ReadonlySet<string>): string | null {
  const value = literalString(keys.get(key));
  return value !== null && open.has(value.trim().toLowerCase()) ? `${key}: "${value}"` : null;
}
