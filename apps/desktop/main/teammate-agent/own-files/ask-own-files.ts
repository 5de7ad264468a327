// "What is my passport number": the value out of the person's own files, and where it stands. It is theirs, so they may see it;
// what others could read over their shoulder comes covered.
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { AnswerPart, ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { shown } from './answer-keystroke.ts';

const MOST_FILES = 5;
const LINE_CHARS = 400;

export function askingVerbs({ ownFiles }: AgentCore): MineAnswers<'chat.ask'> {
  return {
    async 'chat.ask'(line) {
      const found = typeof line === 'string' ? await ownFiles.findValues(line.slice(0, LINE_CHARS)) : null;
      if (!found) return { kind: 'none', rows: [] };
      const { fieldAsk, answers, files } = found;
      const [first, ...others] = answers;
      if (first && others.length === 0) return valueIn(first, files);
      if (first) return choiceOf(answers, files);
      // It stands in them, and is more than a window should say by itself.
      const rows = rowsOf(files);
      return fieldAsk?.withheld && rows.length > 0 ? { kind: 'sensitive', rows } : { kind: 'none', rows: [] };
    },
  };
}

function valueIn(answer: OfferAnswer, files: readonly FoundFile[]): ChatAnswer {
  const { value, fieldId, party, label, sensitive = false, context, span } = answer;
  return {
    kind: 'value',
    value,
    masked: sensitive,
    // Its own label says what it is.
    ...(!(fieldId === 'other' && label) && { fieldId }),
    ...(party && { party }),
    ...(label && { label }),
    grade: sensitive ? 'stated' : 'cited',
    context: { before: context.slice(0, span[0]), after: context.slice(span[1]) },
    rows: rowsOf(files.filter(({ ref }) => ref === answer.ref)),
  };
}

/** Several files say different things: the person knows which of them holds. */
function choiceOf(answers: readonly OfferAnswer[], files: readonly FoundFile[]): ChatAnswer {
  const refs = new Set(answers.map(({ ref }) => ref));
  return {
    kind: 'choose',
    fieldId: answers[0]!.fieldId,
    masked: answers.some(({ sensitive }) => sensitive),
    parts: answers.map(
      ({ ref, sourceName: name, value, docDate: date }): AnswerPart => ({
        ref,
        name,
        value,
        ...(date && { date }),
      }),
    ),
    rows: rowsOf(files.filter(({ ref }) => refs.has(ref))),
  };
}

function rowsOf(files: readonly FoundFile[]): ChatAnswer['rows'] {
  return files.slice(0, MOST_FILES).map(shown);
}
