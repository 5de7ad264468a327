// Whether a paper names somebody: by a title, a greeting, a role, an age, or a name alone.
import { fold } from '#shared/text/fold.ts';
import { EN_GIVEN } from '../../reader/people/given-names.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { termFinder } from './terms-at.ts';

const NAME = "\\p{Lu}[\\p{L}'’-]+";
const TITLE =
  'Mr|Mrs|Ms|Miss|Mx|Mademoiselle|[Ff]amil(?:ie|y|ia)|[Ff]amille|[Ff]amiglia|[Ff]amília|Herrn?|Frau|M\\.|Mme|Mlle|Madame|Monsieur|[Ss]r(?:t?a)?\\.|[Ss]eñor(?:a|ita)?|[Dd]on|[Dd]oña|D\\.|[Dd]ña\\.|[Ss]ig\\.(?:ra)?|[Ss]ignor[ae]?|[Ss]enhora?|[Dd]ona|[Mm]evrouw|[Mm]eneer|[Mm]evr\\.|[Dd]hr\\.|' +
  'Pan(?:a|u|em|i|ią|ie)?|[Pp]an[eí]|[Dd]omnul(?:e|ui)?|[Dd]oamn(?:a|ei|ă)|[Ss]ayın|Ông|ông|Bà|bà|[Aa]nh|[Cc]hị|Bapak|Ibu|[Ss]audar[ai]|Г-н|Г-жа|[Гг]ражданин|[Гг]ражданка|[Гг]осподин|[Гг]оспожа|Bay|Bayan|[Hh]r\\.|[Hh]err|[Ff]ru|[Hh]erra|[Rr]ouva|[Dd]e heer|[Dd]hr\\.|[Пп]ан[іи]?|[Κκ]ύρι(?:ος|ου|ο)|[Κκ]υρί(?:α|ας)|Κ\\.|Κα|Fru|Hr\\.?';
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
/** "I, Margaret Doyle", "between Oliver Stone and": in an article, it may be anybody. A firm and a street have other words with them. */
const WHOLE_NAME =
  /(?<=[\p{Ll},] )\p{Lu}\p{Ll}+ \p{Lu}\p{Ll}+(?! (?:Ltd|Inc|LLC|GmbH|AG|Street|Road|SARL|SL|Srl|BV)(?!\p{L}))/u;
/** "Report: Iker fell", "Talk with Fleur:" A sentence may begin behind a colon; a name goes on in small letters, too. */
const FIRST_NAME =
  /[:：] ?(?!(?:I|We|The|A|An|If|In|On|For|Please|Call|Bring|Der|Die|Das|Bitte|Wir|Le|La|Les|El|Los|Il|De|Het|O|Os|As)\s)\p{Lu}\p{Ll}{2,} \p{Ll}|(?<!\p{L})(?:with|avec|con|met|com|med|с|с[ао]|z) \p{Lu}\p{Ll}{2,}(?=[:,.]| \p{Ll})|[:：]\s?\p{Script=Han}{2,3}[在因于]/u;
/** Names that are no other word in the languages in which they are common; those of English are known already. */
const GIVEN: ReadonlySet<string> = new Set(
  (
    'alfie archie oscar theo poppy daisy freya isla elsie kemal mila nico bernd jorg doris lola kevin hugo nerea davide elisa oskar monika henryk максим виктор татьяна nermin hakan murat gunnar lennart birgitta solveig oyvind aino eino jesse tim leon emil jonas finn lukas felix paul noah ben moritz anton jakob jannik tim niklas florian sebastian stefan andreas jurgen wolfgang dieter heinz gunter uwe ralf sven torsten lena mia emma hannah lea anna laura katrin kerstin sabine petra monika ursula renate heike ute birgit ' +
    'malo hugo louis jules enzo theo lucas gabriel mathis antoine pierre jacques michel thierry camille chloe manon ines lea julie sophie isabelle nathalie valerie sylvie odile ' +
    'pablo javier carlos miguel alejandro diego sergio fernando rafael marcos lucia carmen pilar dolores marta elena cristina sofia noa ' +
    'matteo lorenzo leonardo alessandro andrea marco giuseppe francesco luca giulia chiara francesca martina sara paola ' +
    'daan sem lars sander bram thijs joost kees jeroen maaike sanne femke lotte marieke joao tiago rui nuno ines beatriz mariana catarina ' +
    'kuba jan piotr pawel tomasz krzysztof marcin zofia ewa hanna katarzyna agnieszka malgorzata dima саша дима иван олег анна мария ольга елена сергей алексей наташа ' +
    'ahmet mehmet mustafa emre ayse fatma elif zeynep johan erik anders karin ingrid astrid mette soren lone ola kari matti jukka pekka liisa jana petr tomas eva ilona bela gabor istvan andrei ion maria'
  ).split(' '),
);
/** Whether there is a name without any of these. In an article, it may be anybody's. */
export function hasBareName(text: string): boolean {
  return WHOLE_NAME.test(text) || FIRST_NAME.test(text) || hasGivenName(text);
}

/** He and she, where things are neither, and the family: of all that people write about each other, these are the few words that come again and again. */
const SOMEONE = [
  'he|she|him|his|himself|herself|wife|husband|daughter|mother|father|mum|mom|dad|baby|brother|sister|boyfriend|girlfriend|my son|your son|their son|my love',
  'sohn|tochter|mutter|vater|mama|papa|bruder|schwester|ehemann|ehefrau|mein mann|ihr mann|seine frau|meine frau',
  'fils|fille|mari|épouse|mère|père|frère|sœur|hijo|hija|marido|esposa|madre|padre|hermano|hermana|marito|moglie|figlio|figlia|fratello|sorella',
  'zoon|dochter|moeder|vader|broer|zus|filho|filha|mãe|pai|irmão|irmã',
  'mąż|żona|syn|córka|matka|ojciec|brat|siostra|manžel|manželka|dcera|otec|bratr|sestra|муж|жена|сын|дочь|мать|отец|сестра',
  'honom|henne|hende|hennes|hendes|hustru|dotter|datter|mamma|pappa|bror|syster|søster|hänen|hänet|vaimo|poika|tytär|äiti|férje|felesége|lánya|anyja|apja|soțul|soția|fiul|fiica',
  'σύζυγος|γιος|κόρη|μητέρα|πατέρας|eşi|kocası|karısı|oğlu|kızı|annesi|babası|oğlunuz|kızınız|anh ấy|cô ấy|chồng|con trai|con gái|suami|istri|anaknya|ibunya|ayahnya',
];
const isSomeone = termFinder(SOMEONE.join('|').replace(/(?=\||$)/g, '$'));
const SOMEONE_ELSEWHERE =
  /(?<!其)他(?!の|に|社)|她|彼女|彼[はがの]|息子|丈夫|妻子|儿子|女儿|孩子|그녀|남편|아내|아들|زوج|ابنت?ك|पति|पत्नी|बेट[ेी]/u;

/** Whether somebody is named or spoken of. */
export function speaksOfSomebody({ text, folded, words: { starts } }: PaperText): boolean {
  return (
    PERSON.test(text) ||
    hasBareName(text) ||
    starts.some((at) => isSomeone(folded, at)) ||
    SOMEONE_ELSEWHERE.test(text)
  );
}

function hasGivenName(text: string): boolean {
  return (text.match(/(?<!\p{L}|\d\.? )\p{Lu}\p{Ll}+(?!\p{L}| \d)/gu) ?? []).some((word) => {
    const name = fold(word);
    return GIVEN.has(name) || EN_GIVEN.has(name);
  });
}
