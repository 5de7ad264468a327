// What a table says of people. There is no end to such columns; those that anybody may see are few: how to reach them, when and where they are, what they
// do and bring. A heading that is missing here costs a press.
import { fold } from '#shared/text/fold.ts';
import type { Column } from '../columns.ts';
import { textWords } from '../kinds/terms.ts';
import { termRe } from '../term-patterns.ts';
import { hasGivenName } from './named-people.ts';
import { termFinder } from './terms-at.ts';

/** Goods have these, too. */
const NAME_OR_THING =
  'name|names|nom|nombre|nome|naam|imię|имя|jméno|nume|név|όνομα|namn|navn|nimi|ad|adı|nama|tên|person|member|membre';
/** At the head of a column, or in front of what somebody has filled in. */
const PERSON_ALONE =
  'your name|full name|first name|last name|surname|initials|who|client|tenant|guest|resident|applicant|candidate|participant|family|household|employee|staff|pupil|student|child|baby|patient|debtor|creditor|' +
  'wer|vorname|nachname|mitarbeiter|mitarbeiterin|schüler|schülerin|kind|patientin|bewohner|bewerber|teilnehmer|mieter|familie|schuldner|kunde|kellner|qui|prénom|employé|salarié|élève|enfant|locataire|résident|candidat|famille|' +
  'quién|apellido|apellidos|empleado|trabajador|alumno|niño|paciente|cliente|clienta|inquilino|señora|familia|chi|cognome|cognome e nome|nome e cognome|dipendente|alunno|bambino|bambina|paziente|inquilino|signora|famiglia|' +
  'quem|funcionário|funcionária|aluno|criança|família|nome completo|achternaam|voornaam|medewerker|leerling|patiënt|cliënt|gezin|schuldeiser|bewoner|kto|imię i nazwisko|nazwisko|pracownik|uczeń|pacjent|dziecko|klient|klientka|rodzina|' +
  'kdo|příjmení|zaměstnanec|žák|dítě|кто|фамилия|фио|сотрудник|ученик|пациент|клиент|ребенок|семья|хто|родина|vem|hvem|elev|barn|familj|kuka|oppilas|potilas|ki|dolgozó|beteg|cine|angajat|elev|pacient|ποιος|μαθητής|ασθενής|' +
  'kim|soyad|ad soyad|çalışan|öğrenci|çocuk|hasta|müşteri|siapa|karyawan|siswa|pasien|ai|họ tên|họ và tên|nhân viên|học sinh|bệnh nhân|' +
  '谁|誰|だれ|姓名|名字|员工|員工|学生|患者|来访者|氏名|名前|お名前|社員|生徒|相談者|누가|이름|성명|직원|학생|환자|الاسم|الموظف|नाम|कर्मचारी|שם';
/**
 * The strict test: a heading that passes it makes a column one of names, whatever its cells hold.
 */
const isPerson = termRe(PERSON_ALONE);
/**
 * The wider test adds words such as "name", which a list of goods may have as well. So both places
 * that use it here want more proof: isFilledForm a full name as the value, isOfNames a known given
 * name among the cells. named-people.ts exports another PERSON, which searches running text; mind
 * the path when importing.
 */
export const PERSON = termRe(PERSON_ALONE, NAME_OR_THING);

/** Beginnings of words, and phrases; "$" stands behind a whole word. */
const HARMLESS = [
  // How to reach somebody, and where they are
  'phone|mobile|route|cell$|tel$|e-mail|email|mail$|address|street|town|city|postcode|zip|country|room|hall|table|seat|locker|desk|floor|extension|ext$|stand$|place|car$|website|company|departure|leaves|' +
    'telefon|handy|mobil|adresse|straße|ort$|plz|stadt|land$|raum|zimmer|saal|tisch|platz|spind|durchwahl|firma|etage|strecke|abfahrt|trajet|téléphone|portable|courriel|rue$|ville|pays|salle|casier|poste|étage|société|départ|' +
    'teléfono|móvil|correo|dirección|calle|ciudad|país|población|sala$|mesa|asiento|taquilla|piso$|empresa|salida|sale de|ruta|telefono|cellulare|indirizzo|via$|città|paese|stanza|aula|tavolo|posto|armadietto|interno|ditta|partenza|' +
    'telefoon|mobiel|adres|straat|plaats|woonplaats|kamer|zaal|tafel|kluisje|toestel|bedrijf|telefone|telemóvel|morada|endereço|rua$|cidade|lugar|cacifo|komórka|ulica|miasto|kraj$|pokój|stolik|miejsce|szafka|adresa|město|místnost|stůl|místo|skříňka|' +
    'телефон|почта|адрес|город|страна|зал$|комната|стол$|место|шкаф|фирма|adress|stad$|rum$|bord$|plats|skåp|anknytning|puhelin|osoite|kaupunki|huone|pöytä|paikka|cep$|e-posta|şehir|ülke|oda$|masa|koltuk|dolap|dahili|' +
    'cím|város|terem|asztal|hely|oraș|sală|masă|loc$|τηλέφωνο|διεύθυνση|πόλη|αίθουσα|τραπέζι|θέση|điện thoại|địa chỉ|phòng|bàn|chỗ|telepon|alamat|kota|ruang|meja',
  // When
  'day|date|week$|time|shift|hours|since|from$|until|starts|ends|early|late$|opens|closes|morning|afternoon|evening|datum|tag$|woche|kw$|seit|von$|bis$|uhrzeit|zeit|schicht|stunden|früh|spät|dienst|morgens|abends|öffnet|schließt|öffnung|' +
    'jour|semaine|kalender|depuis|heure|horaire|matin|soir|ouverture|fermeture|fecha|día|semana|desde|hasta|hora|turno|mañana|tarde|data$|giorno|settimana|dal$|ora$|orario|mattina|pomeriggio|dag$|sinds|tijd|uren|ochtend|middag|dia$|manhã|abertura|fecho|' +
    'dzień|tydzień|od$|do$|godzin|zmiana|rano|po południu|den$|týden|čas$|směna|odpoledne|дата|день|неделя|время|смена|часы|утро|вечер|vecka|uge$|uke$|sedan|tid$|skift|pass$|timmar|vagt|timer|dato|åbner|lukker|päivä|viikko|aika$|vuoro|tunnit|aamu|ilta|' +
    'tarih|gün$|hafta|saat|vardiya|sabah|akşam|dátum|nap$|hét$|idő|műszak|dată|zi$|săptămân|tură|ημερομηνία|ημέρα|ώρα|βάρδια|ngày|giờ|tuần|ca$|tanggal|hari|jam$|minggu|' +
    'monday|tuesday|wednesday|thursday|friday|saturday|sunday|mon$|tue$|wed$|thu$|fri$|sat$|sun$|montag|dienstag|mittwoch|donnerstag|freitag|samstag|sonntag|mo$|di$|mi$|fr$|sa$|so$|lundi|mardi|mercredi|jeudi|vendredi|samedi|dimanche|' +
    'lunes|martes|miércoles|jueves|viernes|sábado|domingo|lunedì|martedì|mercoledì|giovedì|venerdì|sabato|domenica|maandag|dinsdag|woensdag|donderdag|vrijdag|zaterdag|zondag|segunda|terça|quarta|quinta|sexta',
  // What they do, bring and order
  'team|group|role|part$|character|played by|position|function|department|task|job$|looks after|driver|teacher|trainer|coach|language|instrument|voice|club|level|lane|size|shirt|badge|order$|item|quantity|qty|pieces|total|fee$|price|cost|number|no$|nr$|n°|#|id$|supplier|stock$|' +
    'dish|meal|dessert|menu$|brings|bringing|bring$|for how many|cake|salad|drinks|bins|stairs|cleaning|prop$|book$|chosen by|rsvp|mannschaft|gruppe|rolle|funktion|abteilung|aufgabe|fahrer|lehrer|größe|bestell|artikel|stück|menge|anzahl|beitrag|preis|nummer|stimme|gericht|bringt|mitbring|was$|kuchen|salat|getränk|geschirr|treppe|müll|putzen|keller|hof$|küche|' +
    'équipe|groupe|rôle|fonction|service$|tâche|conducteur|taille|commande|article|pièces|quantité|nombre$|cotisation|prix|numéro|voix|plat$|apporte|gâteau|boisson|escalier|poubelles|ménage|cuisine|equipo|grupo|función|cargo|puesto|departamento|tarea|conductor|plazas|talla|pedido|cantidad|cuota|precio|número|voz$|plato|trae$|tarta|bebida|limpieza|basura|cocina|' +
    'squadra|gruppo|ruolo|reparto|compito|autista|posti|taglia|ordine|pezzi|quantità|quota|prezzo|voce$|piatto|porta$|cosa$|torta|bevande|pulizie|cucina|cassa|banco|groep|rol$|functie|afdeling|taak|maat$|bestelling|stuks|aantal|contributie|prijs|stem$|gerecht|neemt mee|wat$|taart|drankje|schoonmaak|keuken|' +
    'equipa|equipe|função|tarefa|tamanho|encomenda|quantidade|preço|prato|traz$|lugares|bolo$|limpeza|drużyna|grupa|rola|funkcja|dział|zadanie|rozmiar|zamówienie|sztuk|ilość|składka|cena$|danie|przynosi|co$|głos|ciasto|napoje|sprzątanie|tým|skupina|funkce|oddělení|úkol|velikost|objednávka|počet|příspěvek|jídlo|číslo|úklid|' +
    'команда|группа|роль|должность|отдел|задача|размер|заказ|количество|взнос|цена|блюдо|что$|голос|номер|lag$|grupp|roll$|uppgift|storlek|beställning|antal|avgift|pris$|rätt$|vad$|hvad$|städning|rolle|opgave|oppgave|størrelse|kontingent|joukkue|ryhmä|tehtävä|koko$|tilaus|määrä|maksu$|hinta|mitä$|' +
    'takım|grup|görev|bölüm|beden|sipariş|adet|aidat|fiyat|yemek|ne$|temizlik|csapat|csoport|feladat|méret|rendelés|tagdíj|ár$|mit$|echipă|mărime|comandă|cotizație|preț|ce$|ομάδα|ρόλος|μέγεθος|τιμή|τι$|đội|nhóm|vai trò|nhiệm vụ|cỡ|số lượng|giá|mang gì|tim$|kelompok|tugas|ukuran|jumlah|harga|apa$',
  // Games and races
  'points|wins|won$|played|goals|score$|round|rank|result|bib$|punkte|siege|spiele|tore$|ergebnis|platzierung|startnummer|verein|puntos|victorias|partidos|goles|dorsal|tiempo|clasificación|victoires|buts|temps$|dossard|classement|punti|vittorie|partite|pettorale|tempo$|classifica|' +
    'punten|gewonnen|gespeeld|doelpunten|uitslag|pontos|vitórias|jogos|golos|punkty|zwycięstwa|mecze|bramki|wynik|body$|výhry|zápasy|výsledek|poäng|segrar|mål$|point$|sejre|kampe|seire|poeng|pisteet|voitot|puan|galibiyet|maç$|очки|победы|игры|pont$|puncte|βαθμοί',
];
/**
 * A term without "$" also fits longer words that begin with it. A missing term only makes a column
 * count as private, but one that is too broad clears every column with a heading word that begins
 * so. Short terms therefore need the "$".
 */
const isHarmlessWord = termFinder(HARMLESS.join('|'));
/**
 * Searched anywhere in the heading as it was written, so even a single character such as 班 clears
 * a longer heading that contains it.
 */
const HARMLESS_ELSEWHERE =
  /場所|点数|電話|携帯|メール|住所|都市|日付|曜日|時間|時刻|シフト|部屋|会場|席|班|役割|担当|部署|サイズ|注文|数量|会費|価格|番号|週|掃除|ごみ|なに|何|电话|手机|邮箱|地址|城市|日期|星期|时间|上午|下午|班次|房间|座位|小组|职位|部门|任务|尺码|订单|数量|会费|价格|编号|什么|전화|메일|주소|도시|날짜|요일|시간|근무|방|좌석|조|역할|부서|크기|주문|수량|회비|가격|번호|청소|무엇|هاتف|عنوان|مدينة|تاريخ|وقت|من|إلى|فون|फोन|पता|शहर|तारीख|समय|कब|טלפון|כתובת|עיר|תאריך|שעה/u;
/** An address, a day, an hour, a telephone number, a mark in a list: they tell nothing more. */
const HARMLESS_CELL =
  /^(?:\S+@\S+|\d{1,2}h?(?:\d{2})? ?[-–] ?\d{1,2}h?(?:\d{2})?|[+(]?\d[\d ()/-]{7,}|0\d[\d ()/-]{5,}|\d{1,4}[./-]\d{1,2}[./-]?(?:\d{2,4})?|\d{1,2}[:.h]\d{2}(?: ?[-–] ?\d{1,2}[:.h]\d{2})?|[xX✓✗–-]|\p{L})$/u;

/**
 * The whole value has to be a name: "Nora Quist" fits, while "Nora" alone or "Nora Quist, 34"
 * doesn't. For Han it takes two to six characters, for Hangul two to four.
 */
const FULL_NAME =
  /^\p{Lu}\p{Ll}[\p{L}'’-]* \p{Lu}[\p{L}'’. -]*$|^\p{Script=Han}{1,3} ?\p{Script=Han}{1,3}$|^\p{Script=Hangul}{2,4}$/u;
/**
 * Looser than FULL_NAME, as one capitalised word will do. "Monday" fits as well as "Nora", so a
 * match only makes a cell a candidate, and isOfNames asks for more.
 */
const NAME = /^\p{Lu}[\p{L}'’.-]+(?: \p{Lu}[\p{L}'’.-]*){0,3}$/u;
/**
 * The heading can't hold a colon, so the line is split at its first one: "Time: 14:30" gives
 * "Time" and "14:30". A heading with nothing behind its colon doesn't match.
 */
const FIELD = /^([^:：\n]{2,60}?)\s?[:：]\s?(\S.*)$/u;
/**
 * Here a gap does the work of the colon, as in "氏名 山田太郎". The headings are spelled out because
 * otherwise any two words with a space between them would pass for a field.
 */
const FIELD_ELSEWHERE = /^(お?名前|氏名|患者名|姓名|이름|성명)\s+(\S.*)$/u;
/**
 * The name may stand below a title and a date, but no lower. Blank lines don't count here.
 */
const FIRST_LINES = 3;
/**
 * Blank lines do count here, as the text is cut before they are dropped.
 */
const MOST_LINES = 60;

/** A form is a table of one person: "Name: Nora Quist", and below it what nobody else is told. */
export function isFilledForm(text: string): boolean {
  // Trimming matters for more than blank lines: a "\r" left from a Windows line end isn't matched
  // by ".", so FIELD would fail at its "$".
  const lines = text
    .split('\n', MOST_LINES)
    .map((line) => line.trim())
    .filter(Boolean);
  // The slice begins at 0, so the index found in it is valid in the full list, too.
  const at = lines.slice(0, FIRST_LINES).findIndex((line) => {
    // If neither expression matches, the empty array leaves both parts undefined, and the line is
    // passed over.
    const [, heading, value] = FIELD.exec(line) ?? FIELD_ELSEWHERE.exec(line) ?? [];
    // The heading is folded for the list of words, but the value isn't, since FULL_NAME needs its
    // capitals. "Name: Nora Quist" passes; "Name: Garden chair" doesn't, as its second word is
    // small.
    return heading && value && PERSON.test(fold(heading.normalize('NFC'))) && FULL_NAME.test(value);
  });
  if (at < 0) return false;
  // Only what stands below the name is weighed, and one telling line is enough. With nothing below
  // it, the answer is false.
  return lines.slice(at + 1).some((line) => {
    const [, heading, value] = FIELD.exec(line) ?? [];
    // A line that is no field, such as a sentence, counts at once. A field is handed on as a
    // column with a single cell, so forms and tables share one rule: "Phone: 0151 234567" is
    // cleared by its heading, "Seen: 14:30" by its value, and "Diagnosis: asthma" by neither,
    // which makes the form a private one.
    return !heading || !value || !isHarmless({ heading, cells: [value] });
  });
}

/** Whether a column of names has one beside it that not everybody may see. */
export function tellsOfPeople(columns: readonly Column[]): boolean {
  // There may be several, such as first and last name. The filter keeps the same objects, on which
  // the includes() below relies.
  const names = columns.filter(isOfNames);
  // Name columns never count against each other, so a plain list of names gives false. With
  // "Name", "Shift" and "Diagnosis", the shift is cleared and the diagnosis makes it true.
  return names.length > 0 && columns.some((column) => !names.includes(column) && !isHarmless(column));
}

/**
 * The heading can settle it alone. Otherwise the cells have to, by their shape or by given names
 * that are known.
 */
function isOfNames({ heading, cells }: Column): boolean {
  const said = fold(heading.normalize('NFC'));
  // More than half of all cells, empty ones included: three of four pass (6 > 4), two of four
  // don't. A column without cells never passes, so only its heading can speak for it.
  const isMost = (some: readonly string[]) => some.length * 2 > cells.length;
  const named = cells.filter((cell) => NAME.test(cell));
  const known = named.filter(hasGivenName);
  // Two or more capitalised words in most cells are enough without any list, which lets in names
  // that no list has. Single words need a known given name in most cells, or in just one if the
  // heading is in PERSON: under "Name", a single "Heike" carries the rare names around her, while
  // a list of vegetables has nobody to do so.
  return (
    isPerson.test(said) ||
    isMost(named.filter((cell) => cell.includes(' '))) ||
    (known.length > 0 && (isMost(known) || PERSON.test(said)))
  );
}

/**
 * Any one of the three grounds clears a column. An unknown heading over cells that say nothing
 * clear is treated as private.
 */
function isHarmless({ heading, cells }: Column): boolean {
  const said = fold(heading.normalize('NFC'));
  // One harmless word anywhere in the heading is enough. Failing that, the cells decide by
  // majority: "x", "x", "14:30" and "asthma" are cleared, as 3 * 2 > 4. Empty cells match nothing
  // and so count against it, and a column without any cells isn't cleared this way.
  return (
    HARMLESS_ELSEWHERE.test(heading) ||
    textWords(said).starts.some((at) => isHarmlessWord(said, at)) ||
    cells.filter((cell) => HARMLESS_CELL.test(cell)).length * 2 > cells.length
  );
}
