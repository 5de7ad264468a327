// Papers that are written for many: minutes, invitations, menus, instructions. Their kind stands in their name or title, or they greet many at once. So
// they go by themselves, whoever is named in them. A word that is missing here costs a press.
import { fold } from '#shared/text/fold.ts';
import { textWords } from '../kinds/terms.ts';
import { termFinder } from './terms-at.ts';

/** Beginnings of words, and phrases; "$" stands behind a whole word. None is a paper that one person gets about themself: no "report", "notice" or "plan". */
const KINDS = [
  // English
  'minutes|present:|agenda|annual general meeting|invitation|you are invited|programme|program$|menu$|price list|prices$|brochure|leaflet|flyer|newsletter|news$|press release|we are hiring|vacancy|job advert|house rules|rules of|timetable|opening hours|rota$|phone list|how to|guide$|guide to|instructions|manual$|template|catalogue|data sheet|for sale|to let$|' +
    'about us|who we are|who works here|our team|our story|our history|history of|match report|recipe|packing list|annual report|terms of hire|terms and conditions|case study|dear all|dear members|dear neighbours|dear neighbors|dear customers|dear colleagues|dear parents|dear friends|hello everyone|hi all|hi everyone|hi team',
  // German
  'protokoll|anwesend|tagesordnung|jahreshauptversammlung|mitgliederversammlung|einladung|programm|speisekarte|wochenkarte|getränkekarte|preisliste|preise$|prospekt|broschüre|faltblatt|rundbrief|rundschreiben|pressemitteilung|wir suchen|stellenanzeige|stellenausschreibung|satzung|hausordnung|spielregeln|fahrplan|stundenplan|dienstplan|telefonliste|öffnungszeiten|anleitung|leitfaden|handbuch|vorlage|musterbrief|mustervertrag|katalog|datenblatt|zu verkaufen|zu vermieten|' +
    'über uns|unser team|unsere geschichte|geschichte des|geschichte der|chronik|spielbericht|rezept$|packliste|jahresbericht|geschäftsbedingungen|liebe alle|liebe mitglieder|liebe nachbar|liebe kund|liebe kolleg|liebe eltern|liebe freunde|hallo zusammen|sehr geehrte damen und herren',
  // French
  'compte rendu de réunion|compte rendu de la réunion|procès-verbal|présents|ordre du jour|assemblée générale|programme|la carte|tarifs|catalogue|dépliant|lettre d’information|communiqué|nous recrutons|offre d’emploi|statuts|règlement intérieur|horaires|annuaire|mode d’emploi|notice d’utilisation|modèle|fiche technique|à vendre|à louer|' +
    'qui sommes-nous|notre équipe|notre histoire|histoire du|histoire de la|recette|rapport annuel|conditions générales|chers membres|chers adhérents|chers voisins|chers clients|chers collègues|chers parents|chers amis|bonjour à tous',
  // Spanish
  'acta$|asistentes$|orden del día|asamblea general|invitación|programa$|menú|carta de vinos|lista de precios|tarifas|folleto|boletín informativo|nota de prensa|oferta de empleo|buscamos|estatutos|normas$|horario|listín|instrucciones|guía|plantilla$|modelo de|catálogo|ficha técnica|se vende|se alquila|' +
    'quiénes somos|nuestro equipo|equipo directivo|nuestra historia|historia de la|historia del|receta$|informe anual|condiciones generales|queridos socios|estimados socios|queridos vecinos|estimados vecinos|estimados clientes|queridos compañeros|estimados padres|hola a todos',
  // Italian
  'verbale riunione|verbale della riunione|verbale assemblea|presenti|ordine del giorno|assemblea|invito|listino|volantino|circolare|comunicato stampa|cerchiamo|offerta di lavoro|statuto|regolamento|orari|rubrica|istruzioni|guida$|manuale|modello di lettera|catalogo|scheda tecnica|vendesi|affittasi|' +
    'chi siamo|la nostra storia|storia del|ricetta|relazione annuale|condizioni generali|cari soci|cari vicini|cari amici|gentili clienti|cari colleghi|gentili genitori|cari genitori|ciao a tutti',
  // Dutch
  'notulen|aanwezig|jaarvergadering|uitnodiging|menukaart|broodjeskaart|prijslijst|folder$|nieuwsbrief|persbericht|vacature|wij zoeken|statuten|huisregels|rooster|telefoonlijst|openingstijden|handleiding|sjabloon|voorbeeldbrief|catalogus|te koop|te huur|' +
    'over ons|ons team|onze geschiedenis|geschiedenis van|recept$|jaarverslag|algemene voorwaarden|beste leden|beste buren|beste klanten|beste collega|beste ouders|beste allemaal|hallo allemaal',
  // Portuguese
  'ata da|presentes|ordem de trabalhos|assembleia geral|convite|ementa|cardápio|tabela de preços|preçário|folheto|boletim informativo|comunicado|procura-se|vaga de|estatutos|regulamento|horário|instruções|guia$|modelo de|vende-se|aluga-se|' +
    'quem somos|a nossa história|história da|relatório anual|condições gerais|caros sócios|caros vizinhos|caros clientes|caros colegas|caros pais|olá a todos',
  // Polish, Czech, Slovak
  'protokół|obecni|porządek obrad|zaproszenie|jadłospis|cennik|ulotka|komunikat prasowy|oferta pracy|zatrudnimy|statut$|regulamin|rozkład|harmonogram|godziny otwarcia|instrukcja|poradnik|wzór|szablon|na sprzedaż|do wynajęcia|o nas$|o firmie|historia firmy|przepis na|raport roczny|drodzy|szanowni państwo|' +
    'zápis|přítomn|prítomn|pozvánka|jídelní|polední menu|ceník|cenník|leták|tisková zpráva|hledáme|stanovy|rozvrh|otevírací|návod|vzor$|šablona|o nás|historie|výroční zpráva|milí přátelé|vážení',
  // Russian, Ukrainian
  'протокол|присутств|повестка|приглашение|программа|меню$|прайс|буклет|листовка|рассылка|пресс-релиз|вакансия|устав|правила|расписание|часы работы|инструкция|руководство|образец|шаблон|каталог|продается|сдается|о нас|наша история|история компании|годовой отчет|уважаемые|дорогие|всем привет|запрошення|порядок денний',
  // Nordic languages
  'referat|närvarande|til stede|tilstede|dagordning|dagsorden|inbjudan|indbydelse|innbydelse|invitasjon|lunch vecka|meny|menukort|prislista|prisliste|broschyr|nyhetsbrev|nyhedsbrev|pressmeddelande|vi söker|vi søger|vi søker|stadgar|vedtægter|vedtekter|ordningsregler|schema$|öppettider|åbningstider|åpningstider|bruksanvisning|vejledning|veiledning|skabelon|till salu|til salg|uthyres|til leje|til leie|' +
    'om oss|om os$|vår historia|vores historie|årsrapport|årsberättelse|kära alla|hej alla|hei alle|kære alle|kära grannar|pöytäkirja|läsnä|kutsu$|ohjelma|ruokalista|hinnasto|esite|tiedote|haemme|säännöt|aikataulu|aukiolo|ohje$|käyttöohje|malli$|myydään|vuokrataan|meistä|vuosikertomus|hyvät|hei kaikki|hei naapurit',
  // Hungarian, Romanian, Greek
  'jegyzőkönyv|jelen vannak|jelen:|meghívó|étlap|árlista|hírlevél|alapszabály|nyitvatart|útmutató|sablon|eladó$|kiadó$|rólunk|kedves szomszéd|tisztelt lakó|proces-verbal|prezenți|invitație|meniu|lista de prețuri|angajăm|regulament|orar$|instrucțiuni|de vânzare|de închiriat|despre noi|dragi|' +
    'πρακτικά|παρόντες|πρόσκληση|πρόγραμμα|μενού|τιμοκατάλογος|καταστατικό|ωράριο|οδηγίες|πωλείται|ενοικιάζεται|σχετικά με εμάς|αγαπητοί',
  // Turkish, Vietnamese, Indonesian
  'toplantı|tutanak|katılanlar|gündem|davetiye|fiyat listesi|broşür|bülten|eleman aranıyor|tüzük|yönetmelik|tarife|çalışma saatleri|kılavuz|şablon|örnek$|satılık|kiralık|hakkımızda|biz kimiz|tarihçe|yıllık rapor|değerli|sevgili komşular|sevgili arkadaşlar|herkese merhaba|' +
    'biên bản|thư mời|chương trình|thực đơn|bảng giá|tuyển dụng|điều lệ|nội quy|lịch$|hướng dẫn|về chúng tôi|các bạn|kính gửi quý|undangan|daftar harga|lowongan|anggaran dasar|jadwal|panduan|contoh|dijual|disewakan|tentang kami',
];
/**
 * The groups are joined with "|" here, so a group must neither begin nor end with a bar, or an
 * empty term would slip in between two languages. The finder is asked about one position at a
 * time; it is isTitle that decides which positions are worth asking about.
 */
const isKind = termFinder(KINDS.join('|'));
/**
 * Many of these scripts are written without spaces between words, so there may be no word start to
 * go by. The terms are therefore looked for anywhere: "第3回議事録" is found by its ending. It has no
 * "g" flag, so test() keeps no position from one line to the next.
 */
const ELSEWHERE =
  /会社案内|私たちについて|の歴史|レシピ|议事|議事録|出席者|招待状|ご案内|プログラム|メニュー|献立|料金表|価格表|求人|募集|規約|会則|時刻表|営業時間|手引き|説明書|使い方|テンプレート|見本|カタログ|皆様|皆さま|各位|회사 소개|회의록|참석자|초대장|안내|메뉴|가격표|채용|모집|정관|시간표|영업시간|설명서|사용법|여러분|关于我们|公司简介|会议纪要|會議紀錄|会议记录|出席人员|邀请函|节目单|菜单|價目表|价目表|价格表|招聘|章程|时刻表|营业时间|指南|说明|模板|样本|目录|大家好|محضر|دعوة|قائمة|برنامج|דף מידע|הזמנה|פרוטוקול|निमंत्रण|कार्यवृत्त/u;

/** "Minutes of the talk with Keith Barlow" are about him. */
const WITH_ONE =
  /(?<!\p{L})(?:with|about|mit|über|avec|chez|con|sobre|su|met|over|com|z|ze|med|om|с|о|об) (?:\p{L}{1,8}\.? )?\p{Lu}\p{Ll}+(?: \p{Lu}\p{Ll}+)?(?!,? \p{Lu})/u;
/**
 * Blank lines are dropped before these are counted. With the name of the paper, at most four
 * titles are looked at.
 */
const FIRST_LINES = 3;
/** Of a longer line, only the beginning tells. */
const LONGEST_TITLE = 70;

/** Whether its kind stands at its top or in its name. */
export function isForAnybody(name: string, text: string): boolean {
  // Only the last ending goes: "plan.v2.pdf" becomes "plan.v2". Underscores become spaces because
  // WITH_ONE asks for real ones: "Minutes_with_Keith_Barlow.pdf" has to read "Minutes with Keith
  // Barlow" before the name in it is seen.
  const stem = name.replace(/\.\w+$/, '').replaceAll('_', ' ');
  // The limit counts raw lines, blank ones too, and is applied before the filter. If the first 40
  // are all blank, only the name of the paper is left to judge by. The lines themselves aren't
  // trimmed, so an indent takes up part of LONGEST_TITLE.
  const top = text.split('\n', 40).filter((line) => line.trim());
  // One title is enough, and each is judged by itself: a person named in one line doesn't take
  // back what another line says.
  return [stem, ...top.slice(0, FIRST_LINES)].some(isTitle);
}

/**
 * Two searches look for a kind, and one exception can overrule both. The list of words is compared
 * with the folded text, while the two expressions get the title as it was written, since WITH_ONE
 * knows a name by its capital letters.
 */
function isTitle(line: string): boolean {
  // The cut holds for all the checks below. A kind that begins behind it isn't found, and a person
  // named behind it doesn't count against the title.
  const title = line.slice(0, LONGEST_TITLE);
  // An accented letter can be stored as one character or as a letter with a separate accent, as
  // often happens in file names. NFC joins the two first, so that "Menü" reaches fold in the same
  // form either way.
  const folded = fold(title.normalize('NFC'));
  // These positions belong to the folded string. They must go to isKind together with it, and not
  // with the title or the line.
  const { starts } = textWords(folded);
  // A long line is probably a sentence, so a kind counts only as its first word: one that opens
  // with "Agenda" passes, one that mentions the agenda in the middle doesn't. In a line of up to
  // 70 characters any word may be the kind, as in "Draft agenda for Monday". The length is taken
  // from the line, because the title is already cut and is never longer than the limit. A line
  // without words gives an empty list, and so false.
  const isKnown = (line.length > LONGEST_TITLE ? starts.slice(0, 1) : starts).some((at) => isKind(folded, at));
  // ELSEWHERE looks through the whole title, even where a long line had only its first word
  // compared. Then a person takes the kind back: "Invitation to lunch with Keith Barlow" has a
  // kind, but "with" and a capitalised name follow, so the result is false. One short word may
  // stand between them, as in "with Ms. Doyle". "About us" and "Menu with wine" stay, as no
  // capital follows the small word.
  return (isKnown || ELSEWHERE.test(title)) && !WITH_ONE.test(title);
}
