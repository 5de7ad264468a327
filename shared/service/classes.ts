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
