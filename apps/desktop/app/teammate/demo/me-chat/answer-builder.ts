// Answers a question for a value out of the sample person's own files: "what is my passport number", "and when does it expire".

import { maskedField } from '#shared/asks/documents/grade.ts';
import { fieldDef } from '#shared/asks/fields/field-table.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import { partyInText, partyOf } from '#shared/asks/fields/party.ts';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { FILE_ONLY } from '#shared/asks/sensitive/gate.ts';
import { valueQuestion } from '#shared/asks/values/question.ts';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import { fold } from '#shared/text/fold.ts';
import { findInLibrary } from '../world/find-in-library.ts';
import { kindOf } from '../world/make-world.ts';
import type { LibraryFile } from '../world/world.ts';

export interface BuiltAnswer {
  answer: ChatAnswer;
  /** The document that settled it. */
  file?: LibraryFile;
}

export interface OwnFiles {
  files: readonly LibraryFile[];
  /** The day for which they were made. */
  madeFor: number;
  now: number;
}

const NONE: ChatAnswer = { kind: 'none', rows: [] };
const DAY_MS = 24 * 3_600_000;
const MOST_PARTS = 4;
/** Files that fit nearly as well as the best one. */
const NEAR = 0.8;
const SPEAKS_OF_THE_LAST = /(?<!\p{L})(?:it|its|that one|this one)(?!\p{L})/iu;

/** `last`: the document of the answer before, which "it" means. */
export function builtAnswer(question: string, { files, madeFor, now }: OwnFiles, last?: string): BuiltAnswer {
  const field = fieldOf(question);
  const row = ({ ref, name, folder, days }: LibraryFile): FindRow => {
    const modifiedAt = new Date(madeFor - days * DAY_MS).toISOString();
    return { ref, name, folder, kind: kindOf(name), modifiedAt };
  };
  if (!field) return { answer: NONE };

  const holders = files.filter(({ facts }) => facts[field]);
  const meant = SPEAKS_OF_THE_LAST.test(question) ? holders.filter(({ ref }) => ref === last) : [];
  const fitting = meant.length > 0 ? meant : ofParty(question, fitted(question, holders, now));
  const [first] = fitting;
  if (!first) return { answer: NONE };

  if (first.sensitive?.some((label) => FILE_ONLY.has(label)) || fieldDef(field)?.answerable === false)
    return { answer: { kind: 'sensitive', fieldId: field, rows: [row(first)] }, file: first };
  const masked = maskedField(field);
  const different = fitting.filter(
    (file, at) => fitting.findIndex(({ facts }) => facts[field] === file.facts[field]) === at,
  );
  if (different.length > 1) {
    const shown = different.slice(0, MOST_PARTS);
    const parts = shown.map((file) => ({
      ref: file.ref,
      name: file.name,
      value: file.facts[field]!,
      date: row(file).modifiedAt!,
    }));
    return { answer: { kind: 'choose', fieldId: field, masked, parts, rows: shown.map(row) } };
  }
  const value = first.facts[field]!;
  const answer: ChatAnswer = {
    kind: 'value',
    value,
    masked,
    fieldId: field,
    rows: [row(first)],
    // A covered value isn't shown in its line either.
    ...(!masked && { grade: 'cited', context: around(value, first.text) }),
  };
  return { answer, file: first };
}

function fieldOf(question: string): string | undefined {
  const [asked] = parseFieldAsk(question);
  if (asked) return asked.field;
  // "When does it expire"
  const wanted = valueQuestion(question)?.wanted;
  if (wanted?.form === 'date' && wanted.role === 'expiry') return 'expiry.date';
  return wanted?.form === 'field' ? wanted.fields[0] : undefined;
}

/** Those that the question speaks of; all of them where it names none. The newest come first. */
function fitted(question: string, holders: readonly LibraryFile[], now: number): LibraryFile[] {
  const found = findInLibrary(question, holders, now);
  const best = found[0]?.score ?? 0;
  const near = found.filter(({ score }) => score >= best * NEAR).map(({ file }) => file);
  return (near.length > 0 ? near : [...holders]).sort((a, b) => a.days - b.days);
}

function ofParty(question: string, files: readonly LibraryFile[]): readonly LibraryFile[] {
  const party = partyOf(question, fold(question), false);
  if (party.kind === 'requester') return files;
  return files.filter(({ facts, name, text }) =>
    partyInText(party.name, `${facts.party ?? ''} ${name} ${text}`),
  );
}

/** The line that shows the value, before it and after it. */
function around(value: string, text: string): { before: string; after: string } {
  const line = text.split('\n').find((one) => one.includes(value)) ?? value;
  const at = line.indexOf(value);
  return { before: line.slice(0, at), after: line.slice(at + value.length) };
}
