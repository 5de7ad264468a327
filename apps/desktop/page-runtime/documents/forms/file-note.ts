/** Of a file that somebody chooses in a form, only the name goes along. They hear so at once, and so does whoever tries the form. */
import { NO_CAPTURE_ATTR } from '#shared/documents/form-markup.ts';
import { otherSiteOf } from '../../core/input/other-site.ts';
import { sayAt } from '../../data-runtime/form-status.ts';
import { languageFor } from '../../data-runtime/form-words.ts';

/**
 * Listens on the document, which the change event of a file input reaches by bubbling, so that
 * fields added later are heard without being registered. Call it once per document: each call
 * passes a new function, and a second listener would say the same note again.
 */
export function installFileNote(): void {
  document.addEventListener('change', ({ target }) => {
    // `target.form` also finds a form that the field is tied to only by its `form` attribute. A
    // file field that belongs to no form gets no note, since nothing would be sent with it.
    if (!(target instanceof HTMLInputElement) || target.type !== 'file' || !target.form) return;
    // Another site takes them as it likes.
    if (target.form.hasAttribute(NO_CAPTURE_ATTR) || otherSiteOf(target.form, null)) return;
    // The `&&` does two jobs. With a file chosen, `value` is not empty and the sentence is passed
    // on; when the choice is taken back, `value` is '' and that empty text goes to `sayAt`
    // instead. A language without an entry, such as 'en', falls through to ENGLISH.
    sayAt(target, target.value && (WORDS[languageFor(target)] ?? ENGLISH));
  });
}

/**
 * Stands below the function that uses it, which works because the listener reads it only when a
 * change event comes, after the module has been evaluated.
 */
const ENGLISH = 'Files can’t be sent here: only the file’s name goes along.';

/**
 * The keys have to be spelled exactly as `languageFor` gives them, because no shortening happens
 * here: 'zh-tw' is found under its own key and never under 'zh'. A missing key yields undefined at
 * run time, whatever the Record type says.
 */
const WORDS: Record<string, string> = {
  ar: 'لا يمكن إرسال الملفات هنا: يُرسل اسم الملف فقط.',
  bg: 'Тук не могат да се изпращат файлове: изпраща се само името на файла.',
  bn: 'এখানে ফাইল পাঠানো যায় না: শুধু ফাইলের নাম যাবে।',
  ca: 'Aquí no es poden enviar fitxers: només s’envia el nom del fitxer.',
  cs: 'Soubory zde nelze odeslat: odešle se jen název souboru.',
  da: 'Filer kan ikke sendes her: kun filens navn kommer med.',
  de: 'Dateien können hier nicht gesendet werden: Nur der Name der Datei geht mit.',
  el: 'Εδώ δεν μπορούν να σταλούν αρχεία: στέλνεται μόνο το όνομα του αρχείου.',
  es: 'Aquí no se pueden enviar archivos: solo se envía el nombre del archivo.',
  et: 'Faile ei saa siin saata: kaasa läheb ainult faili nimi.',
  fi: 'Tiedostoja ei voi lähettää täällä: vain tiedoston nimi lähtee mukaan.',
  fr: 'Les fichiers ne peuvent pas être envoyés ici : seul le nom du fichier est transmis.',
  he: 'אי אפשר לשלוח כאן קבצים: נשלח רק שם הקובץ.',
  hi: 'यहाँ फ़ाइलें नहीं भेजी जा सकतीं: केवल फ़ाइल का नाम जाएगा।',
  hr: 'Datoteke se ovdje ne mogu poslati: šalje se samo naziv datoteke.',
  hu: 'Itt nem lehet fájlt küldeni: csak a fájl neve megy el.',
  id: 'Berkas tidak dapat dikirim di sini: hanya nama berkas yang ikut terkirim.',
  is: 'Ekki er hægt að senda skrár hér: aðeins heiti skrárinnar fylgir með.',
  it: 'Qui non si possono inviare file: viene trasmesso solo il nome del file.',
  ja: 'ここではファイルを送信できません。ファイル名だけが送られます。',
  ko: '여기서는 파일을 보낼 수 없습니다. 파일 이름만 전송됩니다.',
  lt: 'Čia failų siųsti negalima: siunčiamas tik failo pavadinimas.',
  lv: 'Šeit nevar nosūtīt failus: tiek nosūtīts tikai faila nosaukums.',
  mr: 'येथे फायली पाठवता येत नाहीत: फक्त फायलीचे नाव जाईल.',
  ms: 'Fail tidak dapat dihantar di sini: hanya nama fail yang dihantar.',
  nb: 'Filer kan ikke sendes her: bare filens navn blir med.',
  nl: 'Bestanden kunnen hier niet worden verzonden: alleen de naam van het bestand gaat mee.',
  pl: 'Nie można tu wysyłać plików: wysyłana jest tylko nazwa pliku.',
  pt: 'Aqui não é possível enviar ficheiros: só o nome do ficheiro é enviado.',
  ro: 'Aici nu se pot trimite fișiere: se trimite doar numele fișierului.',
  ru: 'Здесь нельзя отправить файлы: передаётся только имя файла.',
  sk: 'Súbory sa tu nedajú odoslať: odošle sa len názov súboru.',
  sl: 'Datotek tukaj ni mogoče poslati: pošlje se samo ime datoteke.',
  sv: 'Filer kan inte skickas här: bara filens namn följer med.',
  sw: 'Faili haziwezi kutumwa hapa: jina la faili pekee ndilo litakalotumwa.',
  ta: 'இங்கு கோப்புகளை அனுப்ப முடியாது: கோப்பின் பெயர் மட்டுமே செல்லும்.',
  te: 'ఇక్కడ ఫైల్‌లను పంపలేరు: ఫైల్ పేరు మాత్రమే వెళ్తుంది.',
  tr: 'Buradan dosya gönderilemez: yalnızca dosyanın adı iletilir.',
  ur: 'یہاں فائلیں نہیں بھیجی جا سکتیں: صرف فائل کا نام جائے گا۔',
  vi: 'Không thể gửi tệp ở đây: chỉ có tên tệp được gửi đi.',
  yue: '呢度唔可以送出檔案：只會送出檔案名。',
  zh: '此处无法发送文件：只会发送文件名。',
  'zh-tw': '這裡無法傳送檔案：只會送出檔案名稱。',
};
