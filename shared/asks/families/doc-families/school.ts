/*
 * Builds the school papers as data: the fam calls run once at import and turn packed strings into
 * lists of names. english writes the plurals behind the singulars, fam splits the two at the
 * semicolon, and names for further languages are merged in from FAMILY_NAMES under the family's
 * id. That id is therefore a key into the lexicon as well, and changing it here alone would lose
 * whatever names stand there. A language given here replaces the lexicon's list for that language
 * as a whole.
 */
import { english, fam } from '../doc-family.ts';

/**
 * The syllabus names carry their plurals by hand: english would make only "syllabuses", and
 * "syllabi" is listed too. The two sides of a semicolon are not paired, so eight singulars may
 * stand before nine plurals. fam trims, composes and lowercases names but does not merge
 * spellings, hence both "khóa luận" and "khoá luận". "đề cương thi" belongs to exam although "đề
 * cương" is a syllabus name: where two names begin at one place, the longer one wins.
 */
export const SCHOOL = [
  fam('diploma', 'school', {
    en: english(
      'diploma|degree certificate|degree|college diploma|high school diploma|graduation certificate|university degree|bachelor degree|master degree',
    ),
    vi: 'bằng tốt nghiệp|bằng đại học|bằng cấp|bằng cử nhân|bằng thạc sĩ|bằng cấp 3|bằng thpt|bằng cao đẳng|bằng kỹ sư',
  }),
  fam('transcript', 'school', {
    en: english(
      'transcript|academic transcript|school transcript|college transcript|academic record|grade sheet|mark sheet|official transcript',
    ),
    vi: 'bảng điểm|học bạ|bảng điểm đại học|kết quả học tập|phiếu điểm|bảng điểm tốt nghiệp',
  }),
  fam(
    'report-card',
    'school',
    {
      en: english('report card|school report|progress card|grade report'),
      vi: 'phiếu liên lạc|sổ liên lạc|phiếu báo điểm|sổ liên lạc điện tử|thành tích học tập',
    },
    true,
  ),
  fam('certificate', 'school', {
    en: english(
      'certificate|course certificate|certification|certificate of completion|training certificate|award certificate|first aid certificate|license certificate',
    ),
    vi: 'chứng chỉ|giấy chứng nhận|chứng nhận|chứng nhận hoàn thành|giấy khen|bằng khen|chứng chỉ hành nghề',
  }),
  fam('language-certificate', 'school', {
    en: english(
      'ielts certificate|toefl score|ielts result|toeic certificate|language certificate|ielts score|toefl certificate|delf certificate',
    ),
    vi: 'bằng ielts|chứng chỉ ielts|chứng chỉ toeic|bằng toeic|chứng chỉ tiếng anh|bằng tiếng anh|chứng chỉ ngoại ngữ|chứng chỉ tiếng nhật',
  }),
  fam('admission-letter', 'school', {
    en: english(
      'acceptance letter|admission letter|enrollment letter|letter of acceptance|enrolment letter|i-20 form|form i-20|scholarship letter|enrollment form|proof of enrollment|school application',
    ),
    vi: 'giấy báo nhập học|thư mời nhập học|giấy báo trúng tuyển|xác nhận sinh viên|giấy xác nhận sinh viên|đơn nhập học|thư học bổng|hồ sơ nhập học',
  }),
  fam('homework', 'school', {
    en: english(
      'homework|assignment|worksheet|school project|problem set|lab assignment|essay|term paper|lab write-up',
    ),
    vi: 'bài tập|bài tập về nhà|btvn|bài luận|tiểu luận|bài tập lớn|phiếu bài tập|bài kiểm tra',
  }),
  fam('thesis', 'school', {
    en: english('thesis|dissertation|master thesis|research paper|phd thesis|bachelor thesis|capstone project'),
    vi: 'luận văn|luận án|khóa luận|khoá luận|đồ án|đồ án tốt nghiệp|luận văn thạc sĩ|nghiên cứu khoa học|khóa luận tốt nghiệp',
  }),
  fam('syllabus', 'school', {
    en: 'syllabus|class schedule|course outline|timetable|school calendar|lesson plan|course schedule|school schedule;syllabi|syllabuses|class schedules|course outlines|timetables|school calendars|lesson plans|course schedules|school schedules',
    vi: 'thời khóa biểu|thời khoá biểu|tkb|giáo án|đề cương|đề cương môn học|lịch học|lịch thi|đề cương ôn tập',
  }),
  fam(
    'tuition-bill',
    'school',
    {
      en: english(
        'tuition bill|tuition statement|tuition invoice|tuition receipt|1098-t|school fee invoice|daycare invoice|daycare receipt',
      ),
      vi: 'hóa đơn học phí|học phí|biên lai học phí|phiếu thu học phí|thông báo học phí',
    },
    true,
  ),
  fam('exam', 'school', {
    en: english('exam paper|past paper|practice test|practice exam|mock exam|exam|quiz|answer key'),
    vi: 'đề thi|đề kiểm tra|đề thi thử|đáp án|đề cương thi|đề thi học kỳ|bài thi',
  }),
];
