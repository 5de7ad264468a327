// Makes sure of the fields that a contract of answers declares. Answers come from pages of every age, so lists may come as texts.
import { z } from 'zod';
import { rubricCriterionSchema } from '../page/capture/assessment-entry.ts';

export interface ContractFieldSpec {
  kind: 'string' | 'number' | 'boolean' | 'string[]' | 'object[]' | (string & {});
  enum?: readonly string[];
  nullable?: boolean;
  required?: 'yes' | (string & {});
  /** Of the items of an "object[]". */
  itemSchema?: z.ZodType;
}

/** "any": single numbers and truth values become lists too. */
type Wrap = 'none' | 'string' | 'any';

export function coerceJsonStringArray(value: unknown, wrap: Wrap = 'any'): unknown {
  if (typeof value === 'number' || typeof value === 'boolean') return wrap === 'any' ? [String(value)] : value;
  if (typeof value !== 'string') return value;
  const text = value.trim();
  if (text.startsWith('[')) {
    try {
      const list: unknown = JSON.parse(text);
      if (Array.isArray(list)) return list;
    } catch {}
  }
  return text && wrap !== 'none' ? [text] : value;
}

const texts = z.array(z.string());
const isList = ({ kind, enum: choices }: ContractFieldSpec) =>
  !choices && (kind === 'string[]' || kind === 'object[]');

/** Of a quiz: lenient, so that no attempt is lost to its form. */
export function assessmentFieldValidator(spec: ContractFieldSpec): z.ZodType {
  const own = assessmentBase(spec);
  const validator = spec.nullable ? own.nullable() : own;
  if (spec.required === 'yes') return validator;
  return isList(spec) ? validator.optional().catch(undefined) : validator.optional();
}

/** Of everything else. What isn't required and doesn't fit counts as absent. */
export function generalFieldValidator(spec: ContractFieldSpec): z.ZodType {
  const own = generalBase(spec);
  const validator = spec.nullable ? own.nullable() : own;
  return spec.required === 'yes' ? validator : validator.optional().catch(undefined);
}

function assessmentBase({
  kind,
  enum: choices,
  itemSchema = rubricCriterionSchema,
}: ContractFieldSpec): z.ZodType {
  if (choices || kind === 'string') return z.string();
  if (kind === 'number') return z.number();
  if (kind === 'boolean') return z.boolean();
  if (kind === 'object[]')
    return z.preprocess(
      (value) => coerceJsonStringArray(value, 'string'),
      z.array(z.union([itemSchema, z.string().min(1)])),
    );
  return z.preprocess((value) => coerceJsonStringArray(value, 'any'), texts);
}

function generalBase({ kind, enum: choices }: ContractFieldSpec): z.ZodType {
  if (choices) return z.enum(choices as [string, ...string[]]);
  if (kind === 'number') return z.number();
  if (kind === 'boolean') return z.boolean();
  return kind === 'string[]' ? texts : z.string();
}
