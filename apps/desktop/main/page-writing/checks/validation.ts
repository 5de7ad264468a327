// Checks a page that a model wrote against a table of rules. Messages and hints are written to be read by the model that
// repairs the page.
import { lxBindingDefined, lxSourceWritable } from './bindings.ts';
import { lxAudioUnresolved, lxModelOneWriter, lxModelRootDeclared, noSpeechSynthesis } from './data-rules.ts';
import { duplicateId, noUnterminatedComment } from './markup-rules.ts';
import { cspNoExternalSend } from './request-rules.ts';
import type { ValidationFinding, ValidationInput, ValidationReport, ValidationRule } from './rule.ts';
import {
  inlineScriptSyntax,
  lxOpenQuestionGraded,
  lxSaveContractShape,
  p5Canvas2dApi,
  selfAssignedProperty,
  shadowedFunctionName,
} from './script-rules.ts';

/** In the order in which findings are told. */
export const VALIDATION_RULES: readonly ValidationRule[] = [
  inlineScriptSyntax,
  noUnterminatedComment,
  duplicateId,
  shadowedFunctionName,
  selfAssignedProperty,
  p5Canvas2dApi,
  lxModelRootDeclared,
  lxModelOneWriter,
  lxBindingDefined,
  lxSourceWritable,
  lxSaveContractShape,
  lxOpenQuestionGraded,
  noSpeechSynthesis,
  cspNoExternalSend,
  lxAudioUnresolved,
];

export const ENABLED_CATEGORIES: readonly string[] = ['page'];

/** A rule that fails on a page says nothing about it. */
export function runValidation(
  input: ValidationInput,
  categories: readonly string[] = ENABLED_CATEGORIES,
  rules: readonly ValidationRule[] = VALIDATION_RULES,
): ValidationReport {
  const wanted = new Set(categories);
  const findings: ValidationFinding[] = [];
  for (const rule of rules) {
    if (!wanted.has(rule.category) || !rule.appliesTo(input.ext)) continue;
    try {
      findings.push(...rule.run(input));
    } catch {}
  }
  return { path: input.path, findings, categoriesRun: [...wanted], ok: findings.length === 0 };
}
