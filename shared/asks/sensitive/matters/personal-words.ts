// How much a text speaks of one person, told by its smallest words: I, she, his, their mother. There is no end to what people write about each other, but
// these words are few in each language, and come again in every second sentence. Who writes to many says "we" and "you".

import type { PaperText } from '../kinds/paper-text.ts';
import { termFinder } from './terms-at.ts';

/** He and she, where things are neither, and the family. */
const OTHERS = [
  'he|she|him|his|himself|herself|wife|husband|daughter|mother|father|mum|mom|dad|baby|brother|sister|boyfriend|girlfriend|my son|your son|their son|my love',
  'sohn|tochter|mutter|vater|mama|papa|bruder|schwester|ehemann|ehefrau|mein mann|ihr mann|seine frau|meine frau',
  'fils|fille|mari|épouse|mère|maman|père|frère|sœur|hijo|hija|marido|esposa|madre|padre|hermano|hermana|marito|moglie|figlio|figlia|fratello|sorella',
  'zoon|dochter|moeder|vader|broer|zus|filho|filha|mãe|pai|irmão|irmã',
  'mąż|żona|syn|córka|matka|ojciec|brat|siostra|manžel|manželka|dcera|otec|bratr|sestra|муж|жена|сын|дочь|мать|мама|отец|папа|брат|сестра',
  'honom|henne|hende|hennes|hendes|hustru|dotter|datter|mamma|pappa|bror|syster|søster|hänen|hänet|vaimo|poika|tytär|äiti|férje|felesége|lánya|anyja|apja|soțul|soția|fiul|fiica',
  'σύζυγος|γιος|κόρη|μητέρα|πατέρας|eşi|kocası|karısı|oğlu|kızı|annesi|babası|oğlunuz|kızınız|anh ấy|cô ấy|chồng|con trai|con gái|suami|istri|anaknya|ibunya|ayahnya',
];
const OTHERS_ELSEWHERE =
  /(?<!其)他(?!の|に|社)|她|彼女|彼[はがの]|息子|丈夫|妻子|儿子|女儿|孩子|그녀|남편|아내|아들|زوج|ابنت?ك|पति|पत्नी|बेट[ेी]/u;

/** Oneself, and forms of he and she that are other words, too. None is a frequent word of another language: "on" and "min" aren't here. */
const ONESELF = [
  'me|my|myself|i’m|i’ve|i’d|i’ll|i am|i was|i have|i had|i can|i don|i didn|i know|i think|i want',
  'ich|mich|mir|mein|meine|meinen|meinem|meiner|ihm|ihn|seine|seinen|seinem|seiner|er hat|er ist|er war|er sagt|er will|er sich|er nicht|er mich|er mir|er es|dass er|wenn er',
  'je|moi|mon|mes|elle|lui|ses|il a|il est|il dit|il ne|il va|il lui|il me|qu’il|quand il|yo|mi|mis|conmigo|ella|sus|estoy|tengo|fui',
  'io|mio|mia|miei|mie|lei|suo|sua|suoi|ho|sono stata|sono stato|eu|mim|meu|minha|meus|minhas|ele|ela|dele|dela|lhe|estou|tenho',
  'ik|mij|mijn|hij|hem|haar|ze is|ze heeft|ze zegt|jag|mig|mitt|mina|han|hon|hennes|jeg|meg|hun|hendes|hans|minä|minua|minulle|minun|hän|häntä|hänelle',
  'mnie|mną|mój|moja|moje|mojego|ona|jego|jej|jemu|nim|nią|mam|jestem|mně|můj|její|jeho|jsem|mám',
  'я|меня|мне|мной|мой|моя|мою|моего|он|она|его|ему|ей|ним|ней|мене|мені|мій|він|вона|його|її|йому|їй',
  'nekem|engem|velem|neki|vagyok|mie|îmi|meu|mea|ea|μου|μένα|εγώ|αυτή|αυτός|ben|bana|beni|benim|ona|onu|onun|aku|saya|mình|tôi|em không|anh không',
  'أنا|لي|عني|مني|هو|هي|له|لها|मैं|मैंने|मुझे|मेरा|मेरी|मेरे|वह|उसने|उसे|उसका|उसकी|उन्होंने|אני|שלי|הוא|היא',
];
const ALL_ELSEWHERE =
  /我(?!们|們|社)|(?<!其)他(?!们|們|の|に|社)|她(?!们|們)|私|僕|俺|彼|息子|娘|夫|妻|母|父|兄|姉|儿子|女儿|孩子|妈|媽|爸|(?<!\p{L})[나내저제](?:는|가|를|게)?(?!\p{L})|그녀|엄마|아버지|어머니|남편|아내|아들/gu;

const whole = (terms: readonly string[]) => termFinder(terms.join('|').replace(/(?=\||$)/g, '$'));
const isSomeone = whole(OTHERS);
const isPersonal = whole([...OTHERS, ...ONESELF]);

/** Whether it speaks of somebody else. */
export function speaksOfOthers({ text, folded, words: { starts } }: PaperText): boolean {
  return starts.some((at) => isSomeone(folded, at)) || OTHERS_ELSEWHERE.test(text);
}

/** How many of these words it has, for each of its letters. */
export function personalShare({ text, folded, words: { starts } }: PaperText): number {
  const elsewhere = text.match(ALL_ELSEWHERE)?.length ?? 0;
  return (starts.filter((at) => isPersonal(folded, at)).length + elsewhere) / folded.length;
}
