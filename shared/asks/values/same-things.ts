// Words that name one thing in the languages of questions and papers: whoever asks for the "rent in Valencia" means an
// "alquiler", and the "Stromabschlag" stands on a bill for "Strom".

import { fold } from '#shared/text/fold.ts';

/** Each line is one thing. */
const THINGS = `
car|auto|bilen|bilens|auton|auta|autó|mașină|mașina|araba|arabanın|машина|машины|αυτοκίνητο|cotxe|車|자동차|车|automóvel|viatura|vehicle|kfz|pkw|fahrzeug|coche|carro|vehículo|voiture|véhicule|automobile|macchina|veicolo|wagen|samochód|samochodu|ô tô|xe hơi
van|truck|lieferwagen|furgoneta|camionnette|furgone|bestelwagen
motorbike|motorcycle|scooter|motorrad|moto|motocicleta|xe máy|motocykl
electricity|electric|elräkning|elregning|strøm|sähkö|elektřina|elektřinu|áram|elektrik|электричество|электроэнергия|ρεύμα|listrik|電気|電気代|전기|电费|電費|electrical|power|strom|luz|electricidad|eléctrica|électricité|luce|elettricità|energia elettrica|stroom|elektriciteit|eletricidade|prąd|prądu|energia|energię|điện|energy|energie|energía
gas|gaz|plyn|gáz|doğalgaz|газ|αέριο|ガス|가스|燃气|瓦斯|erdgas|metano
water|agua|vatten|vand|vann|vesi|voda|vodu|vody|apă|víz|вода|воду|νερό|水道|수도|水费|水費|eau|wasser|acqua|água|woda|wodę|wody|nước
internet|broadband|wifi|wlan|fibra|fibre|dsl|glasfaser|mạng
mobile|mobil|cell|wireless|phone|telephone|téléphone|telefon|teléfono|telefono|telefone|telefoon|điện thoại|handy|mobilfunk|móvil|forfait|cellulare|mobiel|telemóvel|komórka|di động
home|house|household|homeowners|renters|dwelling|hausrat|wohngebäude|haus|hogar|casa|vivienda|habitation|logement|maison|abitazione|inboedel|woning|huis|dom|mieszkanie|nhà
flat|apartment|wohnung|piso|appartement|appartamento|apartamento|mieszkanie|căn hộ
health|medical|krankenversicherung|krankenkasse|salud|sanitaria|santé|mutuelle|salute|zorg|zorgverzekering|zorgpolis|saúde|zdrowie|zdrowotne|y tế
travel|trip|reise|viaje|voyage|viaggio|viagem|podróż|du lịch
insurance|health plan|försäkring|försäkringen|forsikring|forsikringen|vakuutus|pojištění|poistenie|asigurare|biztosítás|sigorta|sigortası|страховка|страхование|ασφάλεια|asuransi|assegurança|保険|보험|保险|保險|versicherung|versicherungsschein|seguro|assurance|assicurazione|verzekering|verzekeraar|polis|polisa|ubezpieczenie|bảo hiểm|coverage
landlord|landlady|hyresvärd|hyresvärden|udlejer|utleier|vuokranantaja|pronajímatel|proprietar|bérbeadó|ev sahibi|арендодатель|хозяин квартиры|σπιτονοικοκύρης|大家|집주인|房东|房東|vermieter|vermieterin|casero|casera|arrendador|arrendadora|bailleur|propriétaire|locatore|padrone di casa|verhuurder|senhorio|senhoria|wynajmujący|właściciel|chủ nhà|bên cho thuê|letting agent
tenant|mieter|inquilino|arrendatario|arrendataria|locataire|conduttore|conduttrice|huurder|najemca|bên thuê
lease|tenancy|hyresavtal|hyresavtalet|lejekontrakt|leiekontrakt|leieavtale|vuokrasopimus|nájemní smlouva|contract de închiriere|bérleti szerződés|kira sözleşmesi|kira kontratı|договор аренды|μισθωτήριο|賃貸契約|임대차계약|租约|租賃|rental agreement|mietvertrag|mietverhältnis|miete|arrendamiento|contrato de alquiler|alquiler|bail|contrat de location|locazione|contratto di affitto|affitto|huurcontract|huurovereenkomst|huur|arrendamento|aluguel|umowa najmu|najmu|najem|hợp đồng thuê|thuê nhà
dentist|dental|zahnarzt|zahnärztin|zahnreinigung|zahnmedizin|dentista|dentiste|tandarts|dentysta|stomatolog|nha khoa|nha sĩ
doctor|physician|gp|surgery|arzt|ärztin|hausarzt|médico|médica|médecin|docteur|medico|dottore|dottoressa|huisarts|lekarz|bác sĩ|praxis
optician|ophthalmologist|eye doctor|augenarzt|oculista|okulista|okulisty|ophtalmologue|oogarts|nhãn khoa
pediatrician|kinderarzt|pediatra|pédiatre|kinderarts
vet|veterinary|tierarzt|veterinario|vétérinaire|dierenarts|weterynarz|thú y
school|schule|escuela|colegio|école|scuola|escola|szkoła|trường
kindergarten|daycare|nursery|kita|guardería|crèche|asilo|przedszkole|kinderopvang|mầm non
university|college|universität|universidad|université|università|universiteit|uniwersytet|đại học
plumber|klempner|installateur|fontanero|plombier|idraulico|loodgieter|encanador|canalizador|hydraulik|thợ ống nước|thợ sửa ống nước
flight|plane|fly|flug|vuelo|volo|voo|vlucht|chuyến bay|máy bay|airline
train|rail|zug|bahn|tren|treno|comboio|trem|trein|pociąg|tàu
hotel|hostel|guesthouse|unterkunft|alojamiento|hébergement|khách sạn
salary|pay|earn|earned|earning|verdient|verdiene|verdienen|gagné|gagne|gano|gané|gana|guadagnato|guadagno|guadagna|ganho|ganhei|ganha|verdien|verdiend|verdient|zarabiam|zarabia|zarobiłem|zarobiłam|wage|wages|payslip|paycheck|gehalt|lohn|verdienst|nómina|salario|sueldo|salaire|paie|stipendio|busta paga|salaris|loon|salário|vencimento|wynagrodzenie|pensja|lương|rémunération|vergütung|retribuzione|remuneración
garage|parking|stellplatz|garaje|aparcamiento|parcheggio|miejsce parkingowe
university|tuition|studiengebühren|matrícula universitaria
gym|fitness|fitnessstudio|gimnasio|salle de sport|palestra|sportschool|siłownia|ginásio
credit card|kreditkarte|tarjeta de crédito|carte de crédit|carta di credito|creditcard|cartão de crédito|karta kredytowa|visa|mastercard
driving licence|driver's license|driver license|drivers license|driving license|driver's licence|licence|license|führerschein|permis de conduire|permis|carnet de conducir|permiso de conducir|patente di guida|patente|rijbewijs|carta de condução|carteira de motorista|cnh|prawo jazdy|bằng lái|bằng lái xe|giấy phép lái xe|körkort|kørekort|førerkort|ajokortti|řidičský průkaz|permis auto|jogosítvány|ehliyet|sürücü belgesi|водительские права|運転免許証|운전면허증|驾照
warranty|guarantee|garantie|garantía|garanzia|garantia|gwarancja|gwarancji|bảo hành|phiếu bảo hành|garanti|takuu|záruka|garanție|jótállás|гарантия|εγγύηση|保証|보증|保修
identity card|id card|personalausweis|ausweis|carte d'identité|carta d'identità|identiteitskaart|cartão de cidadão|dowód osobisty|căn cước|căn cước công dân|cccd
passport|reisepass|pasaporte|passeport|passaporto|paspoort|passaporte|paszport|hộ chiếu
`;

/** Numbers that people and firms are known by, under the names that each has; with "=", only papers call it so. */
const NUMBERS = `
national insurance number|ni number|ni no|nino|national insurance no
vat number|vat no|vat reg no|vat registration number|vat registration no|vat id|ust-idnr|ust-id|ust-id-nr|umsatzsteuer-id|uid-nummer|uid|numéro de tva|n° tva|tva intracommunautaire|partita iva|p. iva|p.iva|btw-nummer|btw nummer|btw-id|número de iva|nif iva|nip
tax number|steuernummer|st-nr|steuer-nr
steuer-id|steueridentifikationsnummer|steuerliche identifikationsnummer|idnr|identifikationsnummer
sozialversicherungsnummer|=versicherungsnummer|sv-nummer|sv-nr|svnr|rentenversicherungsnummer
ahv-nummer|ahv-nr|ahv
krankenversicherungsnummer|krankenversichertennummer|versichertennummer|kvnr
id card number|id number|identity card number|identity card no|id card no|id no|identity number|personalausweisnummer|ausweisnummer|ausweis-nr|nummer des personalausweises|numéro de carte d'identité|n° de carte d'identité|carte d'identité n|numero carta d'identità|carta d'identità n|numero della carta d'identità|identiteitskaartnummer|número do cartão de cidadão|cartão de cidadão|número do cc|numer dowodu osobistego|numer dowodu|nr dowodu|dowód osobisty nr|số căn cước|số cccd|=ausweis nr|=seria i numer
numéro de sécurité sociale|n° de sécurité sociale|n° sécurité sociale|numéro de sécu|n° ss|nir
dni|nif|documento nacional de identidad|nie
cif|nif
número de la seguridad social|nº de la seguridad social|n.º de la seguridad social|número de seguridad social|nss|naf
codice fiscale|cod. fisc|cod fisc|c.f
tessera sanitaria|numero tessera sanitaria
bsn|burgerservicenummer|bsn-nummer
nif|número de contribuinte|contribuinte|nº contribuinte
cpf
cnpj
número da segurança social|niss
pesel|numer pesel
nip|numer nip
regon
siret|siren|n° siret
abn|australian business number
acn
tfn|tax file number
utr|unique taxpayer reference
social insurance number
pps number|ppsn
rfc
curp
ruc
cuit
organisationsnummer|org.nr|org nr|orgnr
personnummer
cvr|cvr-nummer|cvr-nr
cpr-nummer|cpr-nr
rodné číslo
ič|ičo
dič
sort code|sort-code|bank code
student number|student id|student no|student id number|matrikelnummer|numéro étudiant|número de estudiante|matricola|numero di matricola|studentnummer|numer indeksu|numer albumu|mã số sinh viên|mssv
employee number|employee id|employee no|personalnummer|matricule|número de empleado|personeelsnummer|staff number
meter number|meter no|meter serial number|zählernummer|zähler-nr|zählernr|numéro de compteur|n° de compteur|número de contador|nº de contador|numero contatore|meternummer|numer licznika|nr licznika|số công tơ|mã công tơ
pod|codice pod|cups|pdl|point de livraison|pdr|codice pdr|ean-code|ean code
order number|order no|order id|order ref|bestellnummer|bestell-nr|auftragsnummer|auftrags-nr|numéro de commande|n° de commande|commande n°|número de pedido|nº de pedido|pedido nº|numero ordine|numero d'ordine|ordine n|bestelnummer|ordernummer|numer zamówienia|nr zamówienia|zamówienie nr|número da encomenda|mã đơn hàng|số đơn hàng
tracking number|tracking no|sendungsnummer|sendungs-nr|paketnummer|numéro de suivi|n° de suivi|número de seguimiento|numero di spedizione|codice tracking|track-and-trace|numer przesyłki|mã vận đơn
serial number|serial no|s/n|seriennummer|serien-nr|numéro de série|n° de série|número de serie|numero di serie|matricola|serienummer|numer seryjny|número de série|số seri
ticket number|ticket no|billetnummer|ticketnummer|numéro de billet|n° de billet|número de billete|numero biglietto|numer biletu|số vé
claim number|claim no|schadennummer|schaden-nr|numéro de sinistre|n° de sinistre|número de siniestro|numero sinistro|schadenummer|numer szkody
licence key|license key|product key|activation key|lizenzschlüssel|clé de licence|clave de licencia|chiave di licenza
loan number|loan account number|darlehensnummer|kreditnummer|numéro de prêt|número de préstamo
case number|case no|aktenzeichen|geschäftszeichen|numéro de dossier|n° de dossier|número de expediente|nº de expediente|dossiernummer|numer sprawy
library card|library card number|bibliotheksausweis|ausweis bibliothek
`;

/**
 * Each line becomes an array of folded names. Curly apostrophes turn straight, so that a name such
 * as "numero d'ordine" has one spelling here. A leading "=" stays on its name at this stage;
 * sameNumbers takes it off and NUMBER_NAMES leaves such names out.
 */
const NUMBER_LINES = NUMBERS.trim()
  .split('\n')
  .map((line) => line.split('|').map((word) => fold(word).replaceAll('’', "'")));

/** The folded names of such a number; of a name that two have, those of both. */
export function sameNumbers(name: string): string[] {
  // Compares whole names, not parts of them, so the caller must pass a folded name. "nif" stands
  // on three lines and brings in the names of all three, while "dni" brings in just its own line
  // and so never reaches "cif". A name listed only with "=" finds nothing when asked for:
  // "versicherungsnummer" gives an empty list, though "sozialversicherungsnummer" has it in its
  // answer.
  const names = NUMBER_LINES.filter((line) => line.includes(name)).flat();
  // The mark goes before the Set is built, so a name that is marked on one line and plain on
  // another comes out once. The name that was asked for is in the answer, too.
  return [...new Set(names.map((one) => one.replace(/^=/, '')))];
}

/**
 * The names that an ask may use, each once and in the order of the lines, not by length: "student
 * id" comes before "student id number". Whoever looks for them in a text must see to it that the
 * longer one wins. A name marked on one line but plain on another stays in, as the Set holds the
 * two forms apart.
 */
export const NUMBER_NAMES: readonly string[] = [...new Set(NUMBER_LINES.flat())].filter(
  (name) => !name.startsWith('='),
);

/**
 * From a folded word to the words of every line it stands on, itself included. The link goes one
 * step only: "university" has two lines and leads to "college" and to "tuition", but "college"
 * doesn't lead to "tuition".
 */
const THING_OF = new Map<string, readonly string[]>();
// The trim matters: the list begins and ends with a line break, and without it the blank ends
// would count as things of their own.
for (const line of THINGS.trim().split('\n')) {
  // Keys and values are folded alike, so any word of an answer can be looked up again.
  const words = line.split('|').map(fold);
  // Appends instead of replacing, or the later line of "mieszkanie" (a home and a flat) would push
  // out the earlier one. A word that comes twice gets its words twice, as "verdient" does within
  // one line, so callers can't count on a list without repeats.
  for (const word of words) THING_OF.set(word, [...(THING_OF.get(word) ?? []), ...words]);
}

/** Folded words for the same thing as a folded one; none for what has no other name. */
export function sameThings(word: string): readonly string[] {
  // Hands out the stored array itself, not a copy; changing it would change the answer for
  // everyone after.
  return THING_OF.get(word) ?? [];
}

/** Those of several words, longest first: "chủ nhà". */
export const LONG_THINGS: readonly string[] = [...THING_OF.keys()]
  .filter((word) => word.includes(' '))
  .sort((a, b) => b.length - a.length);

/**
 * The words that may begin a longer one. Three letters are too few, but for the two exceptions:
 * "car" would otherwise cut "caravanverzekering" into "car" and "avanverzekering". The longest
 * come first because partsOf takes the first that fits.
 */
const PARTS = [...THING_OF.keys()]
  .filter((word) => (word.length > 3 || word === 'gas' || word === 'kfz') && !word.includes(' '))
  .sort((a, b) => b.length - a.length);
/**
 * The least number of characters that must follow a first part, counted before a linking letter is
 * taken off. "autobahn" leaves "bahn" and is split; "autos" leaves one letter and stays whole.
 */
const SHORTEST_REST = 4;

/** What stands behind a short thing in one word: "Autoversicherung". */
export const SECOND_PARTS = [
  ...PARTS.filter((word) => word.length > 5 && !word.includes('-')),
  ...[
    'rechnung',
    'rechnungen',
    'vertrag',
    'factuur',
    'rekening',
    'contract',
    'rakning',
    'rakningen',
    'avtal',
    'avtalet',
  ],
].join('|');

/**
 * Finds a known ending with at least four letters before it, counted from the start of the word.
 * The search goes from left to right, so the longest ending that leaves those four letters wins,
 * whatever the order of the list. The words go into the pattern unescaped: an entry in THINGS with
 * a character that means something in a pattern would change what is matched.
 */
const LAST_PART = new RegExp(`(?<=^\\p{L}{4,})(?:${SECOND_PARTS})$`, 'u');

/** "Stromabschlag" is a thing and what is asked of it. */
export function partsOf(word: string): string[] {
  // Takes a folded word, as the keys are folded. A word that is listed stays whole, even where its
  // end is listed, too: without this line "krankenversicherung" would fall apart into "kranken"
  // and "versicherung".
  if (THING_OF.has(word)) return [word];
  // Both conditions are tried for each part, so a long one that leaves too little gives way to a
  // shorter one. In "versicherungsscheine" the part "versicherungsschein" leaves only "e", so
  // "versicherung" is taken, with "sscheine" behind it.
  const first = PARTS.find((part) => word.startsWith(part) && word.length - part.length >= SHORTEST_REST);
  // "Caravanverzekering", "Mehlrechnung"
  const last = first ? undefined : LAST_PART.exec(word);
  // A linking "s" at the end of the unknown front goes, but only after four other letters:
  // "bezirksrechnung" gives "bezirk" and "rechnung", while "glasversicherung" keeps its "glas".
  if (last) return [word.slice(0, last.index).replace(/(?<=\p{L}{4})s$/u, ''), last[0]];
  // Takes a linking "s", "n", "en" or "es" off the rest: "krankenversicherungsnummer" gives
  // "krankenversicherung" and "nummer". Four letters must remain, and no "ch" or "t" may follow,
  // so that "autoschaden" keeps "schaden" and "autosteuer" keeps "steuer". A word with neither a
  // known beginning nor a known end comes back alone.
  return first ? [first, word.slice(first.length).replace(/^(?:s|n|en|es)(?=\p{L}{4})(?!ch|t)/u, '')] : [word];
}
