// A made-up class for quizzes that are tried out: it reads the questions in the page's text and answers them, some better than
// others.
import { rightAnswerTo } from '../responses/class-quizzes.ts';

const NAMES = [
  ...['Anton Falk', 'Bea Romero', 'Cem Arslan', 'Dilara Weiss', 'Erik Holt', 'Fatou Diallo', 'Gwen Parry'],
  ...['Hassan Amin', 'Ines Duarte', 'Joris Smit', 'Kaia Lund', 'Lior Katz'],
];
const WRITTEN = [
  'Because the water comes in behind you.',
  'I don’t know.',
  'It is dangerous, we saw that at the harbour.',
];
const MOST_OPTIONS = 5;
const END_OF_QUIZ = /^(?:Hand in|Submit|Send)\b/;

interface Question {
  question: string;
  options: string[];
}

/** In the form that the app asks for: a line for each person. */
export function scriptedCohort(asked: string): string {
  const size = Number(/exactly (\d+) lines/.exec(asked)?.[1] ?? NAMES.length);
  const questions = questionsIn(/<page-text>([\s\S]*?)<\/page-text>/.exec(asked)?.[1] ?? '');
  if (questions.length === 0) return 'I see no questions on this page.';
  return Array.from({ length: size }, (_, person) => {
    const responses = questions.map((question, place) => answerOf(question, place, person));
    return JSON.stringify({ userFullName: NAMES[person % NAMES.length], responses });
  }).join('\n');
}

/** They are numbered, and each option begins with a capital letter. */
export function questionsIn(text: string): Question[] {
  const questions: Question[] = [];
  let rest = text;
  while (true) {
    const number = questions.length + 1;
    const [found, question] =
      new RegExp(`(?:^|\\s)${number}\\.\\s*(\\p{Lu}[^?]{0,300}\\?)`, 'u').exec(rest) ?? [];
    if (!found) return questions;
    rest = rest.slice(rest.indexOf(found) + found.length);
    const end = rest.search(new RegExp(`\\s${number + 1}\\.\\s*\\p{Lu}`, 'u'));
    const words = (end < 0 ? rest : rest.slice(0, end)).trim().split(/\s+(?=\p{Lu})/u);
    const button = words.findIndex((word) => END_OF_QUIZ.test(word));
    questions.push({
      question: question!,
      options: words.slice(0, button < 0 ? MOST_OPTIONS : button).filter(Boolean),
    });
    // What follows belongs to another quiz.
    if (button >= 0) return questions;
  }
}

function answerOf({ question, options }: Question, place: number, person: number): object {
  const about = { questionId: `q${place + 1}`, question, maxScore: 1 };
  if (options.length < 2)
    return { ...about, userAnswers: [WRITTEN[person % WRITTEN.length]], answerOptions: [], answerKeys: [] };
  const right = Math.max(0, options.indexOf(rightAnswerTo(question) ?? ''));
  // The second question is hard for nearly everybody.
  const isRight = (person * 7 + place * 3) % 10 < (place === 1 ? 3 : 4 + (person % 6));
  const chosen = isRight ? right : (right + 1) % options.length;
  const keyOf = (option: number) => String.fromCharCode(65 + option);
  return {
    ...about,
    userAnswers: [keyOf(chosen)],
    answerKeys: [keyOf(right)],
    answerOptions: options.map((label, option) => ({ key: keyOf(option), label })),
  };
}
