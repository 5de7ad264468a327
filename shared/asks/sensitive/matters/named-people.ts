// Whether a paper names somebody: by a title, a greeting, a role, an age, or a name alone.
import { fold } from '#shared/text/fold.ts';
import givenNames from '../../data/given-names.json' with { type: 'json' };
import { EN_GIVEN } from '../../reader/people/given-names.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { speaksOfOthers } from './personal-words.ts';

const NAME = "\\p{Lu}[\\p{L}'’-]+";
const TITLE =
  'Mr|Mrs|Ms|Miss|Mx|Mademoiselle|[Ff]amil(?:ie|y|ia)|[Ff]amille|[Ff]amiglia|[Ff]amília|Herrn?|Frau|M\\.|Mme|Mlle|Madame|Monsieur|[Ss]r(?:t?a)?\\.|[Ss]eñor(?:a|ita)?|[Dd]on|[Dd]oña|D\\.|[Dd]ña\\.|[Ss]ig\\.(?:ra)?|[Ss]ignor[ae]?|[Ss]enhora?|[Dd]ona|[Mm]evrouw|[Mm]eneer|[Mm]evr\\.|[Dd]hr\\.|' +
  'Pan(?:a|u|em|i|ią|ie)?|[Pp]an[eí]|[Dd]omnul(?:e|ui)?|[Dd]oamn(?:a|ei|ă)|[Ss]ayın|Ông|ông|Bà|bà|[Aa]nh|[Cc]hị|Bapak|Ibu|[Ss]audar[ai]|Г-н|Г-жа|[Гг]ражданин|[Гг]ражданка|[Гг]осподин|[Гг]оспожа|Bay|Bayan|[Hh]r\\.|[Hh]err|[Ff]ru|[Hh]erra|[Rr]ouva|[Dd]e heer|heer|[Dd]hr\\.|[Пп]ан[іи]?|[Κκ]ύρι(?:ος|ου|ο)|[Κκ]υρί(?:α|ας)|Κ\\.|Κα|Fru|Hr\\.?';
/** "Dear Sirs" and "Liebe Eltern" are many. */
const MANY =
  '(?!Sirs?\\b|Madam|Customer|Team|All\\b|Colleague|Friend|Parent|Member|Neighbo|Tenant|Damen|Kund|Kolleg|Eltern|Freund|Mitglied|Nachbar|Mieter|Gäste|Clients?\\b|Collègue|Parents)';
const GREETING =
  '(?:Dear|Hi|Hello|Hallo|Hey|Liebe[rs]?|Bonjour|Ch[eè]re?|Hola|Querid[oa]|Estimad[oa]|Ciao|Car[oa]|Gentile|Beste|Geachte|Olá|Prezad[oa]|Drog[ia]|Hej|Hei|Kjære|Kære|Kära|Hyvä|Ahoj|Mil[ýáé]|Vážen\\p{L}+|Szanown\\p{L}+|Уважаем\\p{L}+|Stimat\\p{L}+|Dragă|Tisztelt|Kedves|Merhaba|Sevgili|Αγαπητ\\p{L}+)';
/** Whom a paper is about, as it says so itself. */
const ROLE =
  'name|client|child|pupil|student|employee|victim|debtor|applicants?|patient|klient(?:in|ka)?|kind|schüler(?:in)?|versicherte[r]?|mitarbeiter(?:in)?|patientin|élève|enfant|salariée?|alumn[oa]|trabajador|denunciado|paciente|alunno|paziente|cliënte?|leerling|werknemer|alun[oa]|pacjent(?:ka)?|uczeń|ребенок|ученик|hasta|potilas|elev|barn'
    .split('|')
    .map((role) => `[${role[0]!.toUpperCase()}${role[0]}]${role.slice(1)}`)
    .join('|');
const GREETED = `(?:^|\\n)\\s{0,8}${GREETING} ${MANY}${NAME}`;
const NAMED = [
  `(?<!\\p{L})(?:${TITLE}) (?:\\p{Lu}\\. )?${NAME}`,
  // A leaflet speaks of patients.
  `(?<!\\p{L})(?:${ROLE}) ?: ?${NAME}|(?:^|\\n|[.] )(?:${ROLE}) \\p{Ll}`,
  `(?<!\\p{L})\\p{Lu}\\p{Ll}+ \\p{Lu}\\. ?\\p{Lu}\\.`,
  `(?<!\\p{L})(?:[Pp]atient(?:in|e)?|[Pp]aciente|[Pp]aziente|[Pp]acjentk?a?|[Пп]ациентк?а?) ${NAME}`,
  // "The 34-year-old patient", "Matteo, 8 anni"
  '(?<![\\p{N}.,])\\d{1,2}(?:-year-old|-jährige[rn]?|-årig)(?!\\p{L})|, \\d{1,2} (?:years old|Jahre alt|ans|años|anni|jaar|anos|lat|лет|år|yaşında),?(?!\\p{L})',
  `${NAME} (?:Hanım|Bey)(?!\\p{L})|[男女]方\\p{Script=Han}{2,3}|\\p{Script=Hangul}{2,4} (?:학생|환자)`,
  '\\p{L}{1,8} ?(?:様|さん|殿|氏|님|귀하|씨|先生|女士)|(?:السيدة?|الآنسة) \\p{L}+|[\\p{Script=Cyrillic}]+(?:ович|евич|овна|евна)(?!\\p{L})',
].join('|');
/** Whoever is called a patient by name is one. */
export const PATIENT = new RegExp(
  `(?<!\\p{L})(?:[Pp]atient(?:in|e|en)?|[Pp]aciente|[Pp]aziente|[Pp]atiënte?|[Pp]acjentk?a?|[Pp]acientk?a?|[Пп]ациентк?а?|[Бб]ольн(?:ой|ая)|[Hh]asta|[Pp]asient(?:en)?|[Pp]otilas|[Pp]asien|[Bb]ệnh nhân|Ασθενής) ${NAME}|患者(?!様|さん|の|さま)\\p{Script=Han}{2,3}[，,、：]`,
  'u',
);
export const PERSON = new RegExp(`${GREETED}|${NAMED}`, 'u');
/** As people are named who aren't one's friends. */
export const SOMEBODY = new RegExp(NAMED, 'u');
/** Behind the name of a firm or a street. */
const NOBODY = ' (?:Ltd|Inc|LLC|GmbH|AG|Street|Road|SARL|SL|Srl|BV)(?!\\p{L})';
/** "I, Margaret Doyle", "between Oliver Stone and": in an article, it may be anybody. */
const WHOLE_NAME = new RegExp(`(?<=[\\p{Ll},] )\\p{Lu}\\p{Ll}+ \\p{Lu}\\p{Ll}+(?!${NOBODY})`, 'u');
const WHOLE_NAMES = new RegExp(WHOLE_NAME, 'gu');
const CAPITALISED = new RegExp(`(?<!\\p{L}|\\d\\.? )\\p{Lu}\\p{Ll}+(?!\\p{L}| \\d|${NOBODY})`, 'gu');
/** "Report: Iker fell", "Talk with Fleur:" A sentence may begin behind a colon; a name goes on in small letters, too. */
const FIRST_NAME =
  /[:：] ?(?!(?:I|We|The|A|An|If|In|On|For|Please|Call|Bring|Der|Die|Das|Bitte|Wir|Le|La|Les|El|Los|Il|De|Het|O|Os|As)\s)\p{Lu}\p{Ll}{2,} \p{Ll}|(?<!\p{L})(?:with|avec|con|met|com|med|с|с[ао]|z) \p{Lu}\p{Ll}{2,}(?=[:,.]| \p{Ll})|[:：]\s?\p{Script=Han}{2,3}[在因于]/u;
/** Those of many languages that are no other word in any, */
const GIVEN: ReadonlySet<string> = new Set(givenNames);
/** and some that are, and yet mostly mean people. */
const ALSO_WORDS: ReadonlySet<string> = new Set(
  'alfie theo nermin oyvind finn jurgen uwe lea heike ute malo pilar marta chiara sem jeroen kuba pawel malgorzata дима саша сергей алексей наташа anders lone ola jana'.split(
    ' ',
  ),
);

/** Whether there is a name without any of these. In an article, it may be anybody's. */
export function hasBareName(text: string): boolean {
  return WHOLE_NAME.test(text) || FIRST_NAME.test(text) || hasGivenName(text);
}

/** "Joana, your pay for March": no "Paris, le 12 mars". */
const CALLED = /^\s{0,8}\p{Lu}\p{Ll}+,\s{1,4}(?!\p{L}{0,3}\.? ?\d)\p{Ll}/u;

/** So many letters for each name: whoever stands there is to lock up, or has painted the picture. */
const IN_PASSING = 170;

/** Whether it speaks of somebody, and doesn't only name them in passing. `isPersonal`: it also says I, he or their mother. */
export function speaksOfSomebody(paper: PaperText, isPersonal: boolean): boolean {
  const { text } = paper;
  if (PERSON.test(text) || CALLED.test(text) || speaksOfOthers(paper)) return true;
  return isPersonal ? hasBareName(text) : namesIn(text) * IN_PASSING > text.length;
}

/** How many there are. Some are on no list: "Nkechi Obi". */
function namesIn(text: string): number {
  const others = (text.match(WHOLE_NAMES) ?? []).filter((name) => !hasGivenName(name));
  return givenNamesIn(text).length + others.length;
}

export function hasGivenName(text: string): boolean {
  return givenNamesIn(text).length > 0;
}

function givenNamesIn(text: string): string[] {
  return (text.match(CAPITALISED) ?? []).filter((word) => {
    const name = fold(word);
    return GIVEN.has(name) || EN_GIVEN.has(name) || ALSO_WORDS.has(name);
  });
}
