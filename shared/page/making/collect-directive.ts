// What the writer of a page is told about keeping what people put into it.

export const COLLECT_DIRECTIVE_PREFIX = 'COLLECT DATA:';

export function collectDirective(decision: string): string {
  return COLLECT_DIRECTIVE_PREFIX + (decision === 'YES' ? COLLECTS : COLLECTS_NOTHING);
}

const COLLECTS =
  ' YES — the user wants what people put into this project SAVED. Every page whose purpose takes something back ' +
  'from the person using it (answers, a submission, a sign-up, a signature, a rating, a saved result) must declare ' +
  'a data contract; do not answer "none" across the board.';

const COLLECTS_NOTHING =
  ' NO — the user does NOT want anything saved. No page captures; an assessment is a self-check with instant ' +
  'feedback and no submission.';
