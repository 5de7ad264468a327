// How an answer in somebody's own words is marked: by a panel of several seats, and by the teacher, whose word is the last.

/** One thing that an answer is marked for. */
export interface GradingCriterion {
  /** Marks are kept under it. */
  name: string;
  /** What people read in place of the name. */
  criterion?: string;
  /** The most points that it gives. */
  of: number;
  /** What the panel has agreed on; null as long as it hasn't. */
  earned: number | null;
  /** The points that may be given; any up to `of` when left out. */
  levels?: number[];
}

export interface CriterionMark {
  name: string;
  earned: number;
}

/** What one seat of the panel has given. It may have left a criterion out. */
export interface PanelSeat {
  dims: { name: string; earned?: number | null }[];
}

export interface FailedSeat {
  /** "refused", "cancelled", or any other reason. */
  kind: string;
}

export interface TeacherGrade {
  dims: CriterionMark[];
  note: string;
}

/** Stored beside an answer by the service, never a part of it. */
export interface AnswerGrading {
  gradingStatus: 'pending' | 'done';
  criteria: GradingCriterion[];
  seats: PanelSeat[];
  failedSeats: FailedSeat[];
  /** A seat is missing, so the panel gives no verdict, and the answer waits for the teacher. */
  partial: boolean;
  /** What the teacher gave last. */
  teacher?: TeacherGrade;
}

/** "grade" */
export interface GradeRequest extends RegradeRequest, TeacherGrade {
  submitter: string | null;
  /** What the teacher saw that they had given, or somebody else. A grade that is another by now isn't replaced. */
  was?: TeacherGrade | null;
}

/** What a refused "grade" answers with 409: the grade that stands there by now. */
export interface GradedMeanwhile {
  teacher: TeacherGrade | null;
}

/** "assessment/regrade" */
export interface RegradeRequest {
  attemptId: string;
  /** Two quizzes may have given out the same attempt. */
  rowId: string;
  questionId: string;
}

export interface RegradeAnswer {
  outcome?: 'queued' | 'already-queued' | 'nothing-to-do' | 'no-row' | 'unavailable';
}
