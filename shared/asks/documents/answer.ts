// Answers a question for a fact ("my passport number", "when does the licence expire") from the text of documents.

import { matchFamilies } from '../families/match-families.ts';
import type { DocRecord, FactPick, PreparedDoc } from '../records/doc-record.ts';
import { billAnswer } from './bill-answer.ts';
import { byTopic } from './by-topic.ts';
import { chooseAnswer, type ValueAnswer } from './choose-answer.ts';
import { ID_GENRES } from './genres.ts';
import { labelled } from './labels.ts';
import { lineOf, mrzPick, pickOf } from './picks.ts';
import { prepare } from './prepare.ts';
import { termEnd } from './term-end.ts';
import {
  allWords,
  type Concept,
  isBillConcept,
  numbersIn,
  parseValueAsk,
  saidWords,
  type ValueAsk,
} from './value-asks.ts';
import { vinsOn } from './vehicle-numbers.ts';

export interface AnswerOptions {
  /** The documents were chosen for the question, so it needn't say which paper it means. */
  focused?: boolean;
  /** From 1 to 12, where the question names months without a year. */
  months?: readonly number[];
}

/** Every second paper has one of these, so a question must say which it means. */
export const OPEN_CONCEPTS: ReadonlySet<Concept> = new Set<Concept>([
  'amount',
  'due',
  'expiry',
  'issued',
  'customer',
  'confirmation',
  'invoice',
  'phone',
]);

/** The answer that the documents give; nothing where the question asks for no value, or none has it. */
export function answerFromDocs(
  question: string,
  records: readonly DocRecord[],
  nowMs: number,
  { focused = false, months }: AnswerOptions = {},
): ValueAnswer | undefined {
  const asked = parseValueAsk(question, nowMs);
  const ask = asked && withDefaults(asked, question, focused);
  if (!ask) return undefined;
  const { concept, genres } = ask;
  const year = new Date(nowMs).getFullYear();
  // "Invoice 0815" is no other one.
  const numbers = numbersIn(question);
  const docs = records
    .filter(({ name, text }) => numbers.every((number) => `${name}\n${text}`.includes(number)))
    .map((rec) => prepare(rec, year));
  if (isBillConcept(concept)) {
    const bills = byTopic(ask.families.length > 0 ? docs.filter((doc) => fits(doc, ask)) : docs, question);
    return (
      bills &&
      billAnswer(
        bills,
        { ...ask, concept, words: saidWords(question), all: allWords(question), ...(months && { months }) },
        nowMs,
      )
    );
  }
  if (concept === 'number' && genres.length === 0) return undefined;
  const candidates = byTopic(
    docs.filter((doc) => fits(doc, ask)),
    question,
  );
  return (
    candidates &&
    chooseAnswer(
      concept,
      candidates.flatMap((doc) => factOf(doc, concept) ?? []),
      candidates,
    )
  );
}

/** The value of a concept in one document; bills are read by `billAnswer`. */
export function factOf(doc: PreparedDoc, concept: Concept): FactPick | undefined {
  if (isBillConcept(concept)) return undefined;
  if (doc.mrz && (concept === 'number' || concept === 'expiry' || concept === 'birth')) {
    const proven = mrzPick(doc, concept, doc.mrz);
    if (proven) return proven;
  }
  if (concept === 'vin') {
    const [vin] = vinsOn(doc.lines);
    return (
      vin && { rec: doc.rec, value: vin.value, ...lineOf(doc.lines, vin.line), span: [vin.start, vin.end] }
    );
  }
  const hits = labelled(doc.lines, concept, doc.genres, doc.order);
  const hit = hits.find(({ specific }) => specific) ?? hits[0];
  if (!hit && concept === 'expiry' && !doc.genres.some((genre) => ID_GENRES.includes(genre)))
    return termEnd(doc);
  return hit && pickOf(doc, concept, hit);
}

/** A question that names no paper means those that have such a value; nothing where that could be any. */
function withDefaults(ask: ValueAsk, question: string, focused: boolean): ValueAsk | undefined {
  if (ask.genres.length > 0 || ask.families.length > 0 || focused) return ask;
  if (ask.concept === 'account') return { ...ask, genres: ['bank'] };
  if (ask.concept === 'minimum') return { ...ask, genres: ['credit'] };
  if (ask.concept === 'birth' && saidWords(question).length === 0) return { ...ask, genres: [...ID_GENRES] };
  return OPEN_CONCEPTS.has(ask.concept) && saidWords(question).length === 0 ? undefined : ask;
}

/** Their labels say what kind of paper it is, where nothing else does. */
const TELLING: ReadonlySet<Concept> = new Set<Concept>([
  'policy',
  'member',
  'customer',
  'confirmation',
  'invoice',
  'plate',
  'account',
]);

export function fits(doc: PreparedDoc, { concept, genres, families }: ValueAsk): boolean {
  if (genres.length === 0 && families.length === 0) return true;
  if (doc.genres.length === 0 && TELLING.has(concept)) return true;
  return doc.genres.some((genre) => genres.includes(genre)) || (families.length > 0 && isOf(doc, families));
}

/** Whether a document's name or its first lines call it one of the families. */
function isOf({ rec, lines }: PreparedDoc, families: readonly string[]): boolean {
  const head = [rec.name.replace(/[_.-]+/g, ' '), ...lines.slice(0, 3)].join('\n').slice(0, 400);
  return matchFamilies(head).some(({ family }) => families.includes(family));
}
