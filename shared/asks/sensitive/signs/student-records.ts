// What schools keep about their students.

import { ABOUT_PAPERS } from '../about-papers.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { hasTerm, hasTwo, termList } from '../kinds/terms.ts';
import { termRe } from '../term-patterns.ts';

const REPORTS =
  'report card|school report|học bạ|bảng điểm|phiếu điểm|boletín de notas|boletín de calificaciones|bulletin scolaire|relevé de notes|zeugnis|pagella|scheda di valutazione|boletim escolar|' +
  'rapport scolaire|świadectwo szkolne|karne|成绩单|成績單|通知表|成績表|성적표|성적 통지표|생활기록부';
const STUDENT_NAME_RE = termRe(
  REPORTS,
  'transcript|transcripts|report cards|grade book|gradebook|class roster|student records|student list|gpa|danh sách học sinh|danh sách sinh viên|expediente académico',
);
/** The title of a report, in whose file's name nothing may say so. */
const REPORT_TITLE_RE = new RegExp(
  `${termRe(REPORTS).source}|(?<!\\p{L})(?:rapport groep \\d|bulletin d[eu] [^\\n]{0,12}(?:trimestre|semestre))`,
  'u',
);
const TITLE_LINES = 3;
const LONGEST_TITLE = 60;
const IEP_NAME_RE = termRe('iep|individualized education program|504 plan');
const STUDENT_STRONG_TEXT = termList(
  'official transcript|unofficial transcript|academic transcript|individualized education program|504 plan|cumulative gpa|student education record|học bạ|bảng điểm học tập|kết quả học tập và rèn luyện|' +
    'expediente académico|bulletin scolaire|relevé de notes|abiturzeugnis|zeugnis der allgemeinen hochschulreife|pagella scolastica|histórico escolar|成绩单|成績證明|成績証明書|성적증명서|학교생활기록부',
);
/** The number follows, or the heading of a list has its rows below. */
const STUDENT_ID_RE =
  /(?<!\p{L})(?:student (?:id|number|no)|mssv|ma (?:so )?(?:sinh vien|hoc sinh|hoc vien)|matrikelnummer|numero etudiant|学号|學號|学籍番号|학번)(?:[ .:#：]{0,4}|[^\n]{0,200}\n[^\n\d]{0,80})[a-z]{0,3}\d{4,}/u;
const GRADES = termList(
  'gpa|grades|final grade|midterm|credits earned|semester|honor roll|attendance|tardies|điểm trung bình|điểm tb|xếp loại|học lực|hạnh kiểm|điểm thi|học kỳ|calificación|calificaciones|note|notes|moyenne|noten|voto|nota|notas',
);
const DOB_RE = termRe(
  'date of birth|dob|birth date|ngày sinh|fecha de nacimiento|date de naissance|geburtsdatum|data di nascita|data de nascimento|出生日期|生年月日|생년월일',
);
const STUDENTS = termList(
  'student|students|pupil|pupils|homeroom|grade level|học sinh|sinh viên|lớp|alumno|alumnos|alumna|estudiante|élève|élèves|étudiant|schüler|schülerin|schülerinnen|studente|alunno|aluno|aluna|学生|生徒|학생',
);
const SCORE_RE = /(?<![\p{L}\p{N}.,/-])(?:100|\d{1,2}(?:[.,]\d{1,2})?%?|[A-F][+-]?)(?![\p{L}\p{N}/-]|[.,]\d)/gu;
const NAME_RE = /\p{L}{2,}\s+\p{L}{2,}/u;
const MOST_LINES = 400;
const LONGEST_ROW = 300;

export function hasStudentRecord(paper: PaperText, name: string): boolean {
  const { text, folded, words } = paper;
  if (STUDENT_NAME_RE.test(name) || IEP_NAME_RE.test(name) || hasTerm(STUDENT_STRONG_TEXT, words)) return true;
  if (hasReportTitle(folded)) return true;
  if (STUDENT_ID_RE.test(folded) && (hasTerm(GRADES, words) || DOB_RE.test(folded))) return true;
  if (!hasTerm(STUDENTS, words) || !hasTwo(GRADES, words)) return false;
  const rows = text.split('\n', MOST_LINES).filter(isRosterRow);
  return rows.length >= 3;
}

function hasReportTitle(folded: string): boolean {
  const lines = folded
    .slice(0, 2000)
    .split('\n')
    .filter((line) => line.trim());
  return lines
    .slice(0, TITLE_LINES)
    .some((line) => line.length <= LONGEST_TITLE && REPORT_TITLE_RE.test(line) && !ABOUT_PAPERS.test(line));
}

/** A name, and marks behind it. */
function isRosterRow(line: string): boolean {
  return line.length <= LONGEST_ROW && NAME_RE.test(line) && [...line.matchAll(SCORE_RE)].length >= 2;
}
