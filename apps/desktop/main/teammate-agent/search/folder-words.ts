// "Everything in the folder Weber" and "the whole Weber binder" are after what lies there: no file is called "folder" or
// "whole" for it.
import { wordsOf } from './index-words.ts';

/** With their cases, where a language has them. Some also are a list, a leaflet or somebody's record. */
const FOLDER =
  '(?<!(?:de|der|den|dem|een|ein|einen|unser|onze) )[Ff]olders?|[Ff]older(?:u|ze)|(?<=(?:in|from) the )directory|[Oo]rdners?|(?<=(?:im|aus dem) )Verzeichnis|' +
  '(?<=(?:dans|tout) (?:le|ce) )dossier|(?<=du )dossier|[Cc]arpetas?|(?<=(?:n|d|tutta l|inter)(?:ell)?a )cartella|(?<=(?:na|da|pela|toda a) )pasta|(?<=(?:de|hele) )map|' +
  '[Пп]апк(?:а|и|е|у|ой)|[Kk]lasör\\p{L}{0,8}|thư mục';
/** In capitals, they are names: "the Whole Foods receipt". */
const WHOLE =
  'whole|entire|ganze[nrs]?|gesamte[nrs]?|komplette[nrs]?|enti(?:er|ère)|enter[oa]|inter[oa]|inteir[oa]|tudo|hele|gehele|cał(?:y|ą|a|e|ego|ej)|весь|вс(?:я|ю|ё|ей)|tamamı|bütün|seluruh';
const spaced = (words: string) => `(?<![\\p{L}\\p{N}])(?:${words})(?![\\p{L}\\p{N}])`;
const FOLDER_RE = new RegExp(
  `${spaced(FOLDER)}|(?:ال)?مجلد|फ\\u093c?ोल्डर|フォルダー?|폴더(?:에서|에|의)?|(?:文件夹|文件夾|資料夾|资料夹)[里裡裏]?`,
  'gu',
);
const WHOLE_RE = new RegExp(`${spaced(WHOLE)}|كامل[اةً]{0,2}|पूर[ाेी]|全部|全体|전체|整[个個]|所有`, 'gu');

/** Folded. */
export function folderWords(text: string): string[] {
  const ask = text.normalize('NFC');
  return [FOLDER_RE, WHOLE_RE].flatMap((pattern) => (ask.match(pattern) ?? []).flatMap(wordsOf));
}

/** What holds papers, and gives its folder the name. */
const BINDER =
  '[Bb]inders?|Akten?|Mappe|[Cc]lasseur|[Aa]rchivador|[Rr]accoglitore|[Ss]egregator|[Tt]eczk[aęi]|[Aa]lbum';
const BINDER_RE = new RegExp(spaced(BINDER), 'u');
const ALL_IN_RE =
  /(?<!\p{L})(?:everything|all (?:the )?(?:files|documents|papers)|alles|tout|todo|tudo|tutto|wszystko|всё|все) (?:in|inside|im|dans|en|na|no|nel|nella|w|в)(?!\p{L})/iu;

/** Whether an ask says a folder, or what may be the name of one: "everything in Binder Weber", "the whole Weber binder". */
export function folderSaid(text: string): 'surely' | 'maybe' | null {
  const ask = text.normalize('NFC');
  if (ask.search(FOLDER_RE) >= 0) return 'surely';
  const isWholeBinder = ask.search(WHOLE_RE) >= 0 && BINDER_RE.test(ask);
  return isWholeBinder || ALL_IN_RE.test(ask) ? 'maybe' : null;
}

/** "Everything", "all", folded. */
export const ALL_WORDS: readonly string[] =
  'everything all alle alles tout tous toute toutes todo todos toda todas tudo tutto tutti wszystko wszystkie все все tat ca toan bo'.split(
    ' ',
  );
/** The same for what a folder holds. */
export const FILES: readonly string[] =
  'files documents papers dateien dokumente unterlagen fichiers archivos ficheros documentos arquivos ficheiros file documenti bestanden documenten pliki файлы'.split(
    ' ',
  );
const ONE_THERE = new RegExp(
  `(?<!(?<!\\p{L})(?:${ALL_WORDS.join('|')}|всё|${FILES.join('|')}))\\s(?:in|inside|from|im|aus|dans|en|na|no|nella|w|в)\\s`,
  'iu',
);

/** "The storyboard in the folder Weber" is one thing that lies there, "everything in the folder Weber" isn't. */
export function isOneThere(text: string): boolean {
  return ONE_THERE.test(text);
}
