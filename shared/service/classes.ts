// Classes and the pages that were given to them, as a teacher's screens see them.

export interface ClassMember {
  id: string;
  name: string;
}

export interface TeacherClass {
  id: string;
  name: string;
  /** In the order of the roster. */
  members: ClassMember[];
}

/** A page that was given to a class. */
export interface Assignment {
  id: string;
  pageId: string;
  title: string | null;
  className: string;
  /** Null while students may answer. */
  closedAt: string | null;
  counts: AssignmentCounts;
  /** What students type. */
  code: string;
  /** Where they pick their name: a path of the app that ends in the code. */
  link: string;
}

export interface AssignmentCounts {
  opened: number;
  answered: number;
  members: number;
  /** Answers that nobody of the class has given. */
  unnamedAnswers: number;
}

/** How far a student is. Times are those of `Date.toISOString`. */
export interface StudentProgress {
  name: string;
  /** In the roster. */
  position: number;
  openedAt: string | null;
  answeredAt: string | null;
}

/** `deleteAnswers`: what they have sent goes, too. */
interface Removal {
  query: { deleteAnswers: boolean };
  answer: unknown;
}

export interface ClassRoutes {
  'GET /classes': { answer: TeacherClass[] };
  /** For whoever may publish the page. */
  'POST /classes': { body: { pageId: string; name: string; names: readonly string[] }; answer: TeacherClass };
  'POST /classes/:class/members': {
    body: { names: readonly string[] };
    answer: Pick<TeacherClass, 'members'>;
  };
  'DELETE /classes/:class/members/:member': Removal;
  'DELETE /classes/:class': Removal;
}

export interface AssignmentRoutes {
  'GET /assignments': { query: { pageId: string }; answer: Assignment[] };
  'POST /assignments': {
    body: { classId: string; pageId: string; title?: string | null; publishIfNeeded?: boolean };
    answer: Assignment;
  };
  'GET /assignments/:assignment': { answer: Assignment };
  'GET /assignments/:assignment/progress': { answer: StudentProgress[] };
  'PATCH /assignments/:assignment': { body: { closed: boolean }; answer: Assignment };
}
