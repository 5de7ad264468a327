// Hints that a paper is about one person, or gives away a login. They are no labels, for they are too weak to ask anybody about a
// file that they send themself. Where nobody looks at it before it goes, doubt is enough.

import { fold } from '#shared/text/fold.ts';
import { detectSensitive, paperOf } from './checks.ts';
import type { Column } from './columns.ts';
import { ANALYTES } from './kinds/medical-papers.ts';
import type { PaperText } from './kinds/paper-text.ts';
import { hasTerm } from './kinds/terms.ts';
import { isNoteWithCode } from './matters/notes-with-codes.ts';
import { isFilledForm, PERSON, tellsOfPeople } from './matters/people-tables.ts';
import { type LookedAt, tellsPrivateMatter } from './private-matters.ts';
import { KEY_WORDS, LOOSE_WORDS, PASSWORD_WORDS, SHORT_WORDS } from './secret-words.ts';
import { termRe, termSource } from './term-patterns.ts';

/** Not "birthday", to which people are invited. */
const BORN =
  'nacido/a|nacido(a)|nato/a|nato(a)|nascido/a|nascido(a)|urodzony/a|narozen/a|geb. am|' +
  'date of birth|dob|d.o.b.|birth date|birthdate|born|ngày sinh|sinh ngày|năm sinh|fecha de nacimiento|nacido el|nacida el|nacido|nacida|date de naissance|geburtsdatum|geboren|geb|geb.-datum|geb. datum|' +
  'data di nascita|nato il|nata il|nato a|nata a|data de nascimento|nascido em|nascida em|nascido a|nascida a|data de naixement|geboortedatum|geb.datum|data urodzenia|urodzony|urodzona|ur.|дата рождения|родился|родилась|' +
  'дата народження|народився|народилася|дата на раждане|роден|родена|datum narození|narozen|narozena|nar.|dátum narodenia|narodený|narodená|datum rođenja|rođen|rođena|datum rojstva|rojen|rojena|data nașterii|născut|născută|' +
  'születési idő|született|szül.|ημερομηνία γέννησης|γεννήθηκε|γεννηθείς|födelsedatum|född|fødselsdato|født|syntymäaika|syntynyt|synt.|doğum tarihi|doğumlu|tanggal lahir|tgl lahir|tarikh lahir|lahir|' +
  '出生日期|出生|生年月日|생년월일|تاريخ الميلاد|مولود|مواليد|תאריך לידה|נולד|जन्म तिथि|जन्मतिथि|วันเกิด|เกิดวันที่';
/** Without its accent, "né le" begins other sentences: "ne le manquez pas". */
const FRENCH_BORN = /(?<!\p{L})ne(?:e|\(e\)|\.e)?(?: a [^\n\d]{2,30})?(?: le)? ?:? ?$/u;
/**
 * matchAll throws without the g flag. It works on a copy of the pattern, so no position is carried
 * from one paper to the next.
 */
const BORN_RE = new RegExp(termSource(BORN), 'gu');
/**
 * In a heading the French forms may stand by themselves, because hasPrivateColumn also wants a
 * cell with a year or a date below it.
 */
const BORN_HEADING = termRe(BORN, 'né le|née le|né(e)|né(e) le|né.e le');
/** "14 maart 1985", in whatever language. */
const WRITTEN_DATE = /^[^\n\d]{0,12}\d{1,2}(?:[^\n\d]{1,14}|\. ?\d{1,2}\. ?)(?:19|20)\d\d(?!\d)/u;
/** "1985年3月14日生まれ", "14.03.1985 г.р." */
const BORN_BEHIND =
  /\d{1,2} ?(?:日|일) ?(?:生まれ|出生|생|生)(?![\p{L}\p{N}])|\d{4} ?(?:г\. ?р\.|р\. ?н\.|г\. ?рождения|року народження|doğumlu)/u;
/**
 * The most characters between a birth word and the first digit of its date. WRITTEN_DATE has a
 * limit of its own, 12 characters before the day.
 */
const DATE_GAP = 30;

/** No share of a liquid, and nothing that is said per something. */
const DOSE =
  /(?<![\p{L}\p{N}.,])\d{1,4}(?:[.,]\d{1,2})? ?(?:mg|mcg|µg|μg|ug|мг|мкг|毫克|ملغ|मिग्रा)(?![\p{L}/])/u;
/** "1-0-1": in the morning and in the evening. */
const TAKEN = /(?<![\d./-])[0-3½](?:[-–][0-3½]){2,3}(?![\d./-])/u;
/**
 * These are pieces of a pattern, so dots are escaped. "M. Dupont" counts and "M Dupont" doesn't,
 * for the single letter needs its dot.
 */
const TITLES =
  'Mr|Mrs|Ms|Miss|Herrn?|Frau|Hr|Fru|M\\.|Mme|Mlle|Madame|Monsieur|Sra?\\.?|D\\.|Don|Doña|Dña\\.|Señora?|Sig\\.(?:ra)?|Signora?|Mevrouw|Mevr\\.|Dhr\\.|De heer|' +
  'Pan|Pana|Panem|Panu|Pani|Panią|Paní|Pán|Pána|Domnul|Doamna|Bay|Bayan|Sayın|Ông|Bà|Bapak|Ibu|Г-н|Г-жа|Пан|Пані|Κ\\.|Κα';
/**
 * Must be tested on the text as written, since the capital tells the name: "frau Weber" fits,
 * "Frau weber" doesn't. In the second half the title stands behind the name, as in "王小明 様". A
 * title alone proves little, so it only counts beside a dose or a blood unit.
 */
const TITLED = new RegExp(
  `(?<!\\p{L})(?:${TITLES}|${TITLES.toLowerCase()})\\.? \\p{Lu}[\\p{L}.'’-]*|\\p{L}{1,8} ?(?:様|さん|님|先生|女士)`,
  'u',
);
/** With a name behind it, it is somebody's paper; a leaflet speaks of patients, and a form has no name yet. */
const PATIENT =
  /(?<!\p{L})(?:patient(?:in|e)?|paciente|paziente|pacjent(?:ka)?|pacient(?:ka)?|пациент(?:ка)?|пацієнт(?:ка)?|patiënt|hasta adı|pasien|bệnh nhân|患者(?:氏名|姓名)?|환자(?:명)?|المريض|रोगी)(?:['’]?s? name)? ?[:：]\s{0,8}\p{L}{2}/iu;
/** Of what is measured in blood. */
const LAB_UNIT = /\d ?(?:mg\/dl|g\/dl|mmol\/l|mmol\/mol|µmol\/l|μmol\/l|ng\/ml|pg\/ml|m?iu\/l|u\/l)(?!\p{L})/u;

/** What people are tested for, and how it came out. */
const TESTED = termSource(
  'hiv|aids|chlamydia|chlamydien|chlamydiae|gonorrhea|gonorrhoea|gonorrhoe|gonokokken|gonorrhée|gonorrea|syphilis|sífilis|sifilide|treponema|hepatitis|hepatitis b|hepatitis c|hépatite|epatite|hbsag|anti-hcv|anti-hbs|hpv|herpes|tuberculosis|tuberkulose|covid|covid-19|sars-cov-2|' +
    'mycoplasma|trichomonas|pregnancy test|schwangerschaftstest|hcg|drug screen|drogentest|cannabis|cocaine|opiates|amphetamines|вич|сифилис|гепатит|хламидии|viêm gan|giang mai|梅毒|艾滋病|乙肝|クラミジア|淋病|매독|에이즈|الزهري|فيروس',
);
/**
 * A negative outcome counts like a positive one, for either tells that somebody was tested.
 */
const OUTCOME = termSource(
  'positive|negative|reactive|non-reactive|nonreactive|detected|not detected|positiv|negativ|reaktiv|nachgewiesen|nicht nachgewiesen|positif|négatif|négative|positivo|negativo|positiva|negativa|reactivo|no reactivo|positief|negatief|' +
    'pozytywny|negatywny|dodatni|ujemny|положительный|отрицательный|положительно|отрицательно|обнаружено|не обнаружено|pozitif|dương tính|âm tính|陽性|陰性|阳性|阴性|양성|음성|إيجابي|سلبي|पॉजिटिव|नेगेटिव',
);
/**
 * Something must part the test from its outcome: a colon, an equals sign, a bar, a tab, a spaced
 * dash or two spaces. "HIV (antibodies): negative" fits, while "an HIV positive patient" has only
 * one space there and doesn't.
 */
const RESULT = new RegExp(
  `${TESTED}[^\\n:：.!?]{0,40}(?:[:：=|\\t]| [-–] | {2,})[^\\n\\p{L}]{0,6}${OUTCOME}`,
  'u',
);

/**
 * Such a word anywhere in the text lowers what listsLogins asks for to a single line that ends
 * like a password.
 */
const SECRETS = new RegExp(
  `${termSource(PASSWORD_WORDS, KEY_WORDS, LOOSE_WORDS, SHORT_WORDS, 'login|logins|log-in|log-ins|credentials|zugangsdaten|zugänge|claves|accesos|identifiants|accessi|acessos|inloggegevens|logowanie|логин|логины|доступы|giriş bilgileri')}`,
  'u',
);
/**
 * Looked for in capitals and in the text as written, because folded it couldn't be told from a pin
 * that holds paper.
 */
const PIN = /(?<!\p{L})PINs?(?!\p{L})/u;
/** "Sunfl0wer!!", "Margate-2019". No size, and no address. */
const PASSWORD_AT_END =
  /(?:^|[\s,;:：/(=|])(?!#|\d+(?:[x×]\d+)*\p{L}{1,3}$)(?=\S*\p{Ll})(?=\S*\d)(?=\S*\p{L}{2})[^\s/\\:@.,;()]{7,40}$/u;
/** What pupils get marks for. */
const SUBJECTS =
  'maths|math|mathematics|english|reading|writing|spelling|science|history|geography|physics|chemistry|biology|' +
  'mathematik|mathe|deutsch|englisch|sachkunde|geschichte|erdkunde|physik|chemie|biologie|mathématiques|maths|français|anglais|histoire|géographie|sciences|physique|' +
  'matemáticas|lengua|inglés|ciencias|historia|matematica|italiano|inglese|storia|scienze|geografia|matemática|português|inglês|história|ciências|' +
  'wiskunde|rekenen|taal|nederlands|engels|geschiedenis|matematyka|język polski|język angielski|historia|przyroda|математика|русский язык|английский язык|история|литература|' +
  'matematik|türkçe|ingilizce|fen bilimleri|svenska|engelska|norsk|dansk|matematika|toán|ngữ văn|tiếng anh|数学|语文|英语|国語|算数|英語|国文|국어|수학|영어';
const SUBJECT = termRe(SUBJECTS);
/** "Maths: working towards the expected level", "Deutsch 2". No lesson and no fee. */
const MARK_LINE = new RegExp(
  `^[^\\p{L}\\n]{0,4}${termSource(SUBJECTS)}(?:[^\\n\\d]{3,80}|[^\\n\\p{L}\\d]{1,20}\\d{1,3}(?:[.,]\\d{1,2})?(?: ?/ ?\\d{1,3})?[^\\n\\p{L}\\d]{0,4})$`,
  'gmu',
);
/**
 * Matched against folded text, hence "schuler" and "eleve" without accents. Many papers name a
 * class or a year, so isAboutPerson also wants at least two lines with marks.
 */
const CLASS =
  /(?<!\p{L})(?:class|year|grade|form|klasse|classe|curso|clase|groep|klasa|класс|sinif|klass|lop)(?: de)? ?:? ?\d{1,2}|\d{1,2}[.-]? ?(?:classe|klasse|klasa|класс|sinif|年|학년)|(?<!\p{L})(?:pupil|schuler(?:in)?|eleve|alumn[oa]|alunn[oa]|alun[oa]|leerling|uczen|ученик|ученица)(?: name)? ?:/u;

/**
 * split drops the lines beyond this number, so the tenth that listsLogins asks for is never more
 * than 40.
 */
const MOST_LINES = 400;
/**
 * Longer lines are not tested for a password, but they still count towards the number of lines.
 */
const LONGEST_LINE = 120;

/** What stands at the head of columns about people. "Fettgehalt" doesn't. */
const GERMAN_PAY =
  /(?<!\p{L})(?:brutto|netto|monats|jahres|stunden|grund|tarif|arbeits)?(?:gehalt|lohn)(?!\p{L})/u;
/**
 * Only for headings, and only where another column is about people. German compounds such as
 * "Monatsgehalt" are left to GERMAN_PAY.
 */
const PAY = termRe(
  'salary|salaries|wage|wages|gross pay|net pay|annual pay|monthly pay|pay|bonus|verdienst|salaire|salaire brut|salaire net|rémunération|sueldo|salario|nómina|stipendio|retribuzione|' +
    'salário|salaris|loon|brutoloon|wynagrodzenie|pensja|płaca|зарплата|оклад|заработная плата|hrubý plat|čistý plat|měsíční plat|mzda|salariu|fizetés|bér|μισθός|lön|løn|lønn|palkka|maaş|gaji|upah|lương|mức lương|工资|薪资|薪資|月薪|给与|給与|給料|月給|급여|월급|연봉|الراتب|راتب|वेतन',
);
const HEALTH = termRe(
  'diagnosis|diagnoses|illness|illnesses|disease|medical condition|health condition|medication|medications|medicine|disability|allergy|allergies|diagnose|diagnosen|krankheit|krankheiten|erkrankung|medikamente|medikation|behinderung|allergien|' +
    'diagnostic|maladie|maladies|traitement|médicaments|handicap|diagnóstico|enfermedad|enfermedades|medicación|discapacidad|alergias|diagnosi|malattia|patologia|farmaci|doença|doenças|medicação|ziekte|aandoening|medicatie|' +
    'rozpoznanie|choroba|choroby|leki|диагноз|болезнь|заболевание|лекарства|tanı|teşhis|hastalık|ilaç|diagnosa|penyakit|chẩn đoán|bệnh|诊断|診斷|疾病|診断|病名|持病|진단|질병|التشخيص|المرض|निदान|रोग',
);
/**
 * A heading like this needs a cell with four characters in a row below it: "4821" is enough, "yes"
 * isn't.
 */
const CODES = termRe(
  `${PASSWORD_WORDS}|pin|pins|pin code|passcode|access code|geheimzahl|code secret|login code|${SHORT_WORDS}`,
);

const PAY_WORDS = termSource(
  'salary|wage|wages|your pay|you will be paid|gehalt|grundgehalt|monatsgehalt|jahresgehalt|lohn|vencimento|bruttogehalt|bruttolohn|brutto im monat|brutto monatlich|im monat brutto|salaire|sueldo|salario|stipendio|retribuzione|salário|salaris|loon|wynagrodzenie|pensja|зарплата|оклад|' +
    'mzda|fizetés|lön|løn|lønn|palkka|maaş|gaji|mức lương|lương|you will get|you will earn|you earn|verdienst du|bekommst du|verdien je|rémunération|te subimos|cobrarás|prendi|guadagni|recebes|passas a receber|zarabiasz|будешь получать|du tjänar|du tjener|ansaitset',
);
/**
 * Stands at the beginning of a line, not only of the text, through the m flag of PAY_LETTER. It is
 * written without accents because that pattern is run on folded text.
 */
const GREETING =
  '^(?:dear|hi|hello|hallo|hey|liebe[rs]?|sehr geehrte[rs]?|guten tag|bonjour|chere?|hola|estimad[oa]|querid[oa]|gentile|car[oa]|ciao|ola|prezad[oa]|beste|geachte|drog[ia]|szanown[ya]|czesc|уважаем|здравствуйте|vazen[ya]|mil[ya]|hej|kara|hei|merhaba|sayin|halo|chao|xin chao|madame|monsieur|senora?|signora?|egregi[oa]|senhora?)';
/**
 * A digit and two to nine more digits, dots, commas or spaces: "3.200" and "52 000" fit, "40%"
 * doesn't. PAY_LETTER wants it at most 40 characters behind a word for pay, or 20 before one.
 */
const SUM = '\\d[\\d.,\u00a0 ]{2,9}';
/** A letter to somebody about what they earn. An advertisement greets nobody. */
const PAY_LETTER = new RegExp(
  `${GREETING}(?!\\p{L})[^]{0,600}?(?:${PAY_WORDS}[^\\n.!?]{0,40}${SUM}|${SUM}[^\\n.!?\\d]{0,20}${PAY_WORDS})`,
  'mu',
);

/** Whether a file may be about one person, by its words and the columns of its tables. */
export function isAboutPerson(text: string, lookedAt: LookedAt = {}): boolean {
  const paper = paperOf(text);
  const { columns = [] } = lookedAt;
  // One hint is enough, and the first that holds ends the search. Weak signs count only in pairs:
  // "400 mg" says nothing, but "400 mg 1-0-1" does, because somebody is told when to take it.
  return (
    tellsBirth(paper) ||
    PATIENT.test(paper.text) ||
    (DOSE.test(paper.folded) && (TITLED.test(paper.text) || TAKEN.test(paper.folded))) ||
    (LAB_UNIT.test(paper.folded) && (TITLED.test(paper.text) || hasTerm(ANALYTES, paper.words))) ||
    PAY_LETTER.test(paper.folded) ||
    RESULT.test(paper.folded) ||
    listsLogins(paper) ||
    isNoteWithCode(paper, lookedAt.name) ||
    (CLASS.test(paper.folded) && [...paper.folded.matchAll(MARK_LINE)].length > 1) ||
    hasPrivateColumn(columns) ||
    isFilledForm(text) ||
    tellsPrivateMatter(paper, lookedAt)
  );
}

function tellsBirth(paper: PaperText): boolean {
  // The dates are places in the folded text, so all slices below must be cut from that text and
  // not from the written one.
  const { folded, dates } = paper;
  if (BORN_BEHIND.test(folded)) return true;
  // FRENCH_BORN must reach right up to the date, as in "ne a lyon le 14.03.1985". Without
  // Math.max, a date near the beginning would give a negative start, which slice counts from the
  // end.
  if (dates.some((at) => FRENCH_BORN.test(folded.slice(Math.max(0, at - 48), at)))) return true;
  const begins = new Set(dates);
  // Runs on the iterator itself, so the search stops at the first birth word with a date. The
  // runtime must know iterator helpers.
  return folded.matchAll(BORN_RE).some(({ 0: word, index }) => {
    const end = index + word.length;
    // 44 characters hold the widest gap with a digit behind it, and also the longest date that
    // WRITTEN_DATE can match.
    const after = folded.slice(end, end + 44);
    // "Geb. 12, 14.05.2026" is a house.
    const toNumber = after.search(/\d/);
    // The first digit must be where a known date begins: in "dob: 14.03.1985" it stands two
    // characters on. A month written as a word, "geboren am 14 maart 1985", is left to
    // WRITTEN_DATE.
    return (toNumber >= 0 && toNumber <= DATE_GAP && begins.has(end + toNumber)) || WRITTEN_DATE.test(after);
  });
}

/** Where no word says so, it is a list of them only if they stand in a good part of its lines. */
function listsLogins({ text, folded }: PaperText): boolean {
  const lines = text.split('\n', MOST_LINES);
  // Without a telling word, 12 lines need two passwords and 50 lines need five. The tenth isn't
  // rounded, so 45 lines give 4.5 and need five as well.
  const least = SECRETS.test(folded) || PIN.test(text) ? 1 : Math.max(2, lines.length / 10);
  const secrets = lines.filter((line) => line.length <= LONGEST_LINE && PASSWORD_AT_END.test(line.trim()));
  return secrets.length >= least;
}

function hasPrivateColumn(columns: readonly Column[]): boolean {
  const heads = columns.map((column) => ({ ...column, said: fold(column.heading.normalize('NFC')) }));
  const isOfPeople = heads.some(({ said }) => PERSON.test(said));
  // A column of marks has a school subject as heading and at least one cell such as "2+", "B-" or
  // "85%".
  const marked = heads.filter(
    ({ said, cells }) =>
      SUBJECT.test(said) && cells.some((cell) => /^[\d.,/%+-]{1,6}$|^[A-F][+-]?$/.test(cell)),
  );
  // One subject may be a single figure about somebody; two beside a column of people make a list
  // of marks.
  if (isOfPeople && marked.length > 1) return true;
  if (tellsOfPeople(columns)) return true;
  return heads.some(({ said, cells }) => {
    // The patterns given to it carry no g flag; with one, test would start in a cell where it had
    // stopped in the last.
    const holds = (value: RegExp) => cells.some((cell) => value.test(cell));
    // A birth date counts by itself. Pay, health and codes need a column of people too, since a
    // table of wages by trade is about nobody.
    return (
      (BORN_HEADING.test(said) && holds(/\d{4}|\d[./-]\d/)) ||
      (isOfPeople &&
        (((PAY.test(said) || GERMAN_PAY.test(said)) && holds(/\d{2}/)) ||
          (HEALTH.test(said) && holds(/\p{L}{3}/u)) ||
          (CODES.test(said) && holds(/\S{4}/))))
    );
  });
}

/** The labels of numbers that have theirs at the head of their column. */
export function labelsOfColumns(columns: readonly Column[]): ReturnType<typeof detectSensitive> {
  // Counts digits only, whatever stands between them: "12-34" has four and is enough, "365" isn't.
  // One such cell lets the whole column through.
  const numbered = columns.filter(({ cells }) => cells.some((cell) => cell.replace(/\D/g, '').length > 3));
  // The heading is put before each cell, so that every number has its label on its own line.
  // Columns are checked one by one, and a label found in two of them comes back twice.
  return numbered.flatMap(({ heading, cells }) =>
    detectSensitive({}, cells.map((cell) => `${heading}: ${cell}`).join('\n')),
  );
}
