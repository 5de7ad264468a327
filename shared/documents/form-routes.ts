/** The routes by which the application keeps the answers of a page's forms. */
import type { FormField } from './form-markup.ts';

export const FORM_ROUTES = {
  /** A dataset and a key for a form; `FormKeyRequest` is answered by `FormKey`. */
  keys: '/form-keys',
  /** Keeps what a form without a key was sent with: `FormAnswers`. */
  answers: '/form-answers',
} as const;

export interface FormRoutes {
  'POST /form-keys': { body: FormKeyRequest; answer: FormKey };
  'POST /form-answers': { body: FormAnswers; answer: { success: boolean; id?: string } };
  /** A page with its forms and quizzes connected, and how many they are. */
  'POST /capture-pages/wire': {
    body: { html: string; pagePath: string; title: string };
    answer: { html: string; wired: number };
  };
}

/**
 * When a page's scripts read answers, or files, or make one, the request says which page that is; the page itself can't. So it does when
 * the person has a new page written after another one.
 */
export const ASKING_PAGE_PARAM = 'pagePath';

export interface FormKeyRequest {
  pagePath: string;
  formId: string;
  title: string;
  fields: FormField[];
  /** What the form was connected with before. */
  datasetId?: string;
  writeKeyId?: string;
}

export interface FormKey {
  writeKey: string;
  datasetId: string;
  writeKeyId: string;
  /** The names of fields that the form had before, where it had any. */
  past?: string[];
}

export interface FormAnswers {
  pagePath: string;
  data: Record<string, unknown>;
}
