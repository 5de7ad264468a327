// The words for the values of the table of fields, in each language: by them people ask, and papers label what they say.
// Of most fields, the table itself has those of English and Vietnamese, for there more is known of them.

type FieldWords = Readonly<Record<string, string>>;

/** Lists with "|", by the ids of the fields. Words with "=" only label values. */
export const FIELD_WORDS: Readonly<Record<string, FieldWords>> = {
  en: {
    'customer.number':
      'account number|account no|account reference|=account|contract number|client number|contract no',
    'expiry.date':
      'expiry date|expiration date|=end|=renews|date of expiry|date of expiration|end date|expiry|expiration|valid until|valid through|valid thru|expires|expires on|ends on|ends|cover ends|cover until|coverage ends|term ends|termination date|end of term|renewal date|renews on|policy end date|valid to',
    'plate.number':
      'license plate|licence plate|license plate number|plate number|number plate|registration number|registration plate|registration mark|registration no|vehicle registration|=registration|plate no|plate|reg no',
    'vehicle.number': 'vin|vin number|vehicle identification number|chassis number',
    'member.number':
      'member id|member number|member no|membership number|membership no|member #|=membership|subscriber id|subscriber number',
    'booking.number':
      'confirmation number|confirmation code|confirmation #|confirmation no|booking reference|booking number|booking code|booking no|booking ref|reservation number|reservation code|record locator|pnr',
    email: 'email|e-mail|mail address',
  },
  vi: {
    'expiry.date':
      'hết hạn|ngày hết hạn|có giá trị đến|giá trị đến|có hiệu lực đến|hiệu lực đến|ngày kết thúc|đến hết ngày',
    'plate.number': 'biển số|biển số xe|biển kiểm soát|biển số đăng ký',
    'vehicle.number': 'số khung|số vin',
    'member.number': 'số thẻ bảo hiểm|mã thẻ bảo hiểm|mã thành viên|id thành viên|mã số thẻ|mã thẻ',
    'booking.number': 'mã đặt chỗ|mã đặt phòng|mã xác nhận|mã vé|số xác nhận',
    'policy.number': 'số giấy chứng nhận|số hợp đồng',
  },
  de: {
    'bank.account': 'Kontonummer|Konto-Nr|Kontonr|Bankkonto|Bankverbindung',
    'bank.iban': 'IBAN-Nummer',
    'bank.swift': 'BIC-Code',
    'card.number': 'Kartennummer|Kreditkartennummer',
    'passport.number': 'Passnummer|Reisepassnummer|Pass-Nr|Reisepass-Nr|Nummer des Reisepasses',
    'licence.number': 'Führerscheinnummer|Führerschein-Nr',
    'invoice.number': 'Rechnungsnummer|Rechnungs-Nr|Rechnung Nr|Rechnungsnr|Belegnummer|Honorarnote Nr',
    'invoice.date': 'Rechnungsdatum|Ausstellungsdatum|ausgestellt am|Datum der Rechnung',
    'due.date':
      'Fälligkeitsdatum|Fälligkeit|fällig am|fällig bis|fällig|zahlbar bis|Zahlungsziel|zu zahlen bis|Abbuchung am',
    'expiry.date':
      'Ablaufdatum|Ablauf|gültig bis|läuft ab|abgelaufen|Vertragsende|Mietende|Versicherungsende|Ende der Laufzeit|endet|endet am',
    'birth.date': 'Geburtsdatum|Geburtstag|geboren am|geboren|geb',
    'policy.number':
      'Versicherungsnummer|Versicherungs-Nr|Versicherungsscheinnummer|Versicherungsschein-Nr|Versicherungsschein-Nummer|Policennummer|Policen-Nr|Police Nr|Polizzennummer|Vertragsnummer',
    'customer.number':
      'Kundennummer|Kunden-Nr|Kundennr|Kunden-ID|Vertragskonto|Vertragskontonummer|Vertragsnummer|Kundenkonto',
    'member.number': 'Mitgliedsnummer|Mitglieds-Nr|Mitglied Nr|Versichertennummer|Versicherten-Nr|Mitgliedsnr',
    'booking.number':
      'Buchungsnummer|Buchungscode|Buchungs-Nr|Reservierungsnummer|Reservierungscode|Buchungsreferenz|Auftragsnummer der Buchung',
    'plate.number':
      'Kennzeichen|amtliches Kennzeichen|Autokennzeichen|Kfz-Kennzeichen|Nummernschild|Kontrollschild',
    'vehicle.number':
      'Fahrgestellnummer|Fahrgestell-Nr|FIN|Fahrzeug-Identifizierungsnummer|Fahrzeugidentifikationsnummer',
    phone:
      'Telefon|Telefonnummer|Telefon-Nr|Tel|Handy|Handynummer|Mobil|Mobilnummer|Mobiltelefon|Rufnummer|Festnetz|Durchwahl|Hotline',
    email: 'E-Mail|E-Mail-Adresse|Mailadresse|Mail-Adresse',
    address: 'Adresse|Anschrift|Postanschrift|Wohnadresse',
  },
  fr: {
    'bank.account': 'numéro de compte|n° de compte|compte n°|no de compte|compte bancaire',
    'bank.iban': 'numéro IBAN',
    'bank.swift': 'code BIC',
    'card.number': 'numéro de carte|numéro de carte bancaire',
    'passport.number': 'numéro de passeport|n° de passeport|passeport n°|no de passeport|numéro du passeport',
    'licence.number': 'numéro de permis|n° de permis|numéro du permis|permis n°',
    'invoice.number':
      'numéro de facture|numéro de la facture|n° de facture|facture n°|n° facture|facture no|référence facture',
    'invoice.date':
      'date de facture|date de la facture|date de facturation|date d’émission|date de délivrance|délivré le',
    'due.date':
      'date d’échéance|échéance|date limite de paiement|à payer avant le|à régler avant le|prélevé le|prélevée le|prélèvement le|prélevée|prélevé',
    'expiry.date':
      'date d’expiration|expire le|expire|valable jusqu’au|valable jusqu’à|valide jusqu’au|fin de validité|fin du bail|fin du contrat|fin de contrat|date de fin|se termine|se termine le',
    'birth.date': 'date de naissance|né le|née le|né|née|anniversaire',
    'policy.number':
      'numéro de police|n° de police|police n°|numéro de contrat|n° de contrat|contrat n°|numéro du contrat|n° contrat',
    'customer.number':
      'numéro client|numéro de client|n° client|n° de client|référence client|identifiant client|compte client|numéro de contrat|n° de contrat|contrat n°',
    'member.number':
      'numéro d’adhérent|numéro adhérent|n° d’adhérent|n° adhérent|numéro d’assuré|numéro de membre|carte de membre n°',
    'booking.number':
      'numéro de réservation|n° de réservation|référence de réservation|code de réservation|référence de dossier|référence dossier|numéro de dossier|référence de commande|référence du billet',
    'plate.number':
      'plaque d’immatriculation|numéro d’immatriculation|n° d’immatriculation|immatriculation|plaque',
    'vehicle.number':
      'numéro de châssis|n° de châssis|numéro d’identification du véhicule|numéro de série du véhicule',
    phone:
      'téléphone|numéro de téléphone|n° de téléphone|tél|portable|numéro de portable|mobile|ligne fixe|tel',
    email: 'e-mail|adresse e-mail|adresse mail|courriel|mail|adresse électronique',
    address: 'adresse|adresse postale|domicile|adresse du domicile',
  },
  es: {
    'bank.account': 'número de cuenta|nº de cuenta|n.º de cuenta|cuenta bancaria|cuenta corriente',
    'bank.iban': 'número IBAN',
    'bank.swift': 'código BIC|código SWIFT',
    'card.number': 'número de tarjeta',
    'passport.number': 'número de pasaporte|nº de pasaporte|n.º de pasaporte|pasaporte nº|pasaporte n.º',
    'licence.number': 'número de carnet de conducir|número de permiso|número de licencia|nº de permiso',
    'invoice.number':
      'número de factura|nº de factura|n.º de factura|factura nº|factura n.º|nº factura|n.º factura',
    'invoice.date': 'fecha de factura|fecha de la factura|fecha de emisión|fecha de expedición',
    'due.date':
      'fecha de vencimiento|vencimiento|fecha límite de pago|fecha límite|vence el|vence|fecha de cargo|fecha de cobro|a pagar antes del',
    'expiry.date':
      'fecha de caducidad|caducidad|caduca el|caduca|válido hasta|válida hasta|vigente hasta|fin de contrato|fecha de fin|fecha de expiración|expira|termina|vence|finaliza|vencimiento|validez|hasta',
    'birth.date': 'fecha de nacimiento|cumpleaños|nacido el|nacida el|nació|fecha de nac',
    'policy.number': 'número de póliza|nº de póliza|n.º de póliza|póliza nº|póliza n.º|nº póliza|póliza',
    'customer.number':
      'número de cliente|nº de cliente|n.º de cliente|nº cliente|código de cliente|referencia de contrato|número de contrato|nº de contrato|n.º de contrato|contrato nº|contrato',
    'member.number': 'número de socio|nº de socio|n.º de socio|número de afiliado|nº de afiliado',
    'booking.number':
      'número de reserva|nº de reserva|n.º de reserva|código de reserva|referencia de reserva|localizador|número de confirmación',
    'plate.number': 'matrícula|matrícula del coche|número de matrícula|placa',
    'vehicle.number': 'número de bastidor|nº de bastidor|n.º de bastidor|bastidor',
    phone: 'teléfono|número de teléfono|tel|tfno|tlf|móvil|número de móvil|celular|teléfono móvil',
    email: 'correo|correo electrónico|e-mail|email|dirección de correo',
    address: 'dirección|dirección postal|domicilio|dirección de suministro|dirección de envío',
  },
  it: {
    'bank.account': 'numero di conto|numero del conto|conto corrente n|conto corrente|n. conto',
    'bank.iban': 'codice IBAN|coordinate bancarie',
    'bank.swift': 'codice BIC|codice SWIFT',
    'card.number': 'numero di carta|numero della carta',
    'passport.number': 'numero di passaporto|numero del passaporto|passaporto n|passaporto n.',
    'licence.number': 'numero di patente|numero della patente|patente n',
    'invoice.number':
      'numero fattura|numero della fattura|numero di fattura|fattura n|fattura numero|bolletta n|numero bolletta',
    'invoice.date':
      'data fattura|data della fattura|data di emissione|data di rilascio|rilasciato il|emessa il',
    'due.date': 'scadenza|data di scadenza|da pagare entro|entro il|scade il|scade|pagare entro|addebito il',
    'expiry.date':
      'data di scadenza|scadenza|scade il|scade|valido fino al|valida fino al|data di fine|fine contratto|fine|termina il|termina|finisce',
    'birth.date': 'data di nascita|compleanno|nato il|nata il|nato a|nata a|nato|nata',
    'policy.number':
      'numero polizza|numero di polizza|numero della polizza|polizza n|polizza numero|n. polizza',
    'customer.number':
      'codice cliente|numero cliente|numero di cliente|n. cliente|codice contratto|numero contratto|numero di contratto',
    'member.number': 'numero tessera|numero di tessera|tessera n|numero socio|codice socio',
    'booking.number':
      'codice prenotazione|codice di prenotazione|numero prenotazione|numero di prenotazione|prenotazione n|PNR|codice di conferma',
    'plate.number': 'targa|numero di targa',
    'vehicle.number': 'numero di telaio|telaio',
    phone: 'telefono|numero di telefono|tel|cellulare|numero di cellulare|cell|recapito telefonico',
    email: 'e-mail|email|indirizzo e-mail|posta elettronica|mail',
    address: 'indirizzo|indirizzo di casa|indirizzo di fornitura|residenza',
  },
  pt: {
    'bank.account':
      'número da conta|número de conta|n.º da conta|nº da conta|número da minha conta|conta bancária|conta corrente',
    'bank.iban': 'número IBAN',
    'bank.swift': 'código BIC|código SWIFT',
    'card.number': 'número do cartão',
    'passport.number':
      'número do passaporte|número de passaporte|passaporte n.º|passaporte nº|n.º do passaporte',
    'licence.number': 'número da carta de condução|número da carteira de motorista|número da cnh',
    'invoice.number': 'número da fatura|n.º da fatura|nº da fatura|fatura n.º|fatura nº|número da factura',
    'invoice.date': 'data da fatura|data de emissão|emitido em|data de expedição',
    'due.date':
      'data de vencimento|vencimento|data limite de pagamento|data limite|pagar até|a pagar até|vence em|vence',
    'expiry.date':
      'validade|data de validade|válido até|válida até|data de fim|termo|termina em|termina|fim do contrato|expira|caduca|vence|vigência até',
    'birth.date': 'data de nascimento|aniversário|nascido em|nascida em|nasceu',
    'policy.number': 'número da apólice|n.º da apólice|apólice n.º|apólice nº|nº da apólice|apólice',
    'customer.number':
      'número do cliente|número de cliente|n.º de cliente|n.º do cliente|nº de cliente|nº do cliente|código do cliente|código de cliente|número do contrato|n.º de contrato',
    'member.number': 'número de sócio|n.º de sócio|nº de sócio|número de associado',
    'booking.number':
      'número da reserva|número de reserva|código da reserva|código de reserva|n.º da reserva|localizador|referência da reserva',
    'plate.number': 'matrícula|matrícula do carro|placa|placa do carro',
    'vehicle.number': 'número do chassi|chassi|número de quadro|número do quadro',
    phone: 'telefone|número de telefone|tel|telemóvel|celular|tlm|número do telemóvel|contacto telefónico',
    email: 'e-mail|email|correio eletrónico|endereço de e-mail',
    address: 'endereço|morada|morada de fornecimento|residência',
  },
  nl: {
    'bank.account': 'rekeningnummer|bankrekening|bankrekeningnummer',
    'bank.iban': 'IBAN-nummer',
    'bank.swift': 'BIC-code',
    'card.number': 'kaartnummer|creditcardnummer',
    'passport.number': 'paspoortnummer|nummer van het paspoort',
    'licence.number': 'rijbewijsnummer',
    'invoice.number': 'factuurnummer|factuur nr|factuurnr|factuur nummer',
    'invoice.date': 'factuurdatum|datum van afgifte|datum van uitgifte|afgegeven op',
    'due.date':
      'vervaldatum|uiterste betaaldatum|uiterlijk betalen|te betalen voor|betalen voor|te voldoen voor|wordt afgeschreven op|afgeschreven op',
    'expiry.date':
      'geldig tot|geldig t/m|einddatum|vervaldatum|verloopt op|verloopt|loopt af|eindigt op|eindigt|datum einde|einde contract',
    'birth.date': 'geboortedatum|geboren op|geboren|verjaardag',
    'policy.number': 'polisnummer|polisnr|polis nr|verzekeringsnummer',
    'customer.number': 'klantnummer|klantnr|klant nr|contractnummer|relatienummer|debiteurnummer',
    'member.number': 'lidnummer|lidmaatschapsnummer|klantnummer zorgverzekering|verzekerdennummer',
    'booking.number': 'boekingsnummer|reserveringsnummer|boekingscode|reserveringscode|boekingsreferentie',
    'plate.number': 'kenteken|kentekennummer|nummerplaat',
    'vehicle.number': 'chassisnummer|voertuigidentificatienummer',
    phone: 'telefoon|telefoonnummer|tel|mobiel|mobiele nummer|mobiel nummer|gsm|06-nummer',
    email: 'e-mail|e-mailadres|mailadres|email',
    address: 'adres|postadres|huisadres|leveringsadres',
  },
  pl: {
    'bank.account': 'numer konta|nr konta|numer rachunku|nr rachunku|rachunek bankowy|konto bankowe',
    'bank.iban': 'numer IBAN',
    'bank.swift': 'kod BIC|kod SWIFT',
    'card.number': 'numer karty',
    'passport.number': 'numer paszportu|nr paszportu|paszport nr',
    'licence.number': 'numer prawa jazdy|nr prawa jazdy',
    'invoice.number': 'numer faktury|nr faktury|faktura nr|faktura VAT nr|numer rachunku za',
    'invoice.date': 'data wystawienia|data faktury|data wydania|wydano dnia',
    'due.date': 'termin płatności|termin zapłaty|płatne do|płatność do|zapłać do|zapłata do',
    'expiry.date':
      'data ważności|ważny do|ważna do|ważne do|termin ważności|obowiązuje do|data zakończenia|koniec umowy|wygasa|kończy się|kończy',
    'birth.date': 'data urodzenia|urodziny|urodzony|urodzona|ur',
    'policy.number': 'numer polisy|nr polisy|polisa nr',
    'customer.number': 'numer klienta|nr klienta|numer umowy|nr umowy|kod klienta|numer ewidencyjny',
    'member.number': 'numer członkowski|numer legitymacji|nr legitymacji',
    'booking.number': 'numer rezerwacji|nr rezerwacji|kod rezerwacji',
    'plate.number':
      'numer rejestracyjny|nr rejestracyjny|numery rejestracyjne|tablica rejestracyjna|rejestracja',
    'vehicle.number': 'numer VIN|nr VIN|numer nadwozia',
    phone: 'telefon|numer telefonu|nr telefonu|tel|komórka|numer komórki|kom|telefon komórkowy|tel. kom',
    email: 'e-mail|email|adres e-mail|adres mailowy|poczta elektroniczna',
    address: 'adres|adres zamieszkania|adres korespondencyjny|adres dostawy',
  },
};

/** All by which papers label one field. */
export function fieldWords(id: string): string[] {
  // The "=" is cut only after the lists are split, because it marks a single word and not the
  // whole list: for "customer.number" the English "=account" comes out as "account", while its six
  // neighbours pass through as they are. Without this step the mark would stay in the word, and a
  // paper that says "account" would not match it. The pattern is anchored at the start and
  // replaces once, so other signs survive, such as the "#" in "member #" or the dot in "n.
  // polizza". The results are plain text, so they need escaping before they go into a regular
  // expression. Repeated words are kept.
  return wordsOf(id).map((word) => word.replace(/^=/, ''));
}

/** Those by which people ask for it, too. */
export function askedFieldWords(id: string): string[] {
  // A marked word is dropped whole here, not stripped, so the result is what fieldWords gives for
  // the same id, in the same order, minus the label-only words. For "expiry.date" the English
  // "=end" and "=renews" fall away, while "end date" and "renews on" stay. What is left carries no
  // mark, so nothing has to be cut off. Only some English lists use the mark at present; for a
  // field without it, such as "booking.number", both functions return equal lists. To stop a word
  // from counting in questions while papers may still use it as a label, put "=" before it in the
  // table.
  return wordsOf(id).filter((word) => !word.startsWith('='));
}

/**
 * Gathers the raw words of one field across all languages, with any "=" still in front; both
 * exported functions start from this list and differ only in how they treat that mark. The
 * language of a word is lost here, so callers cannot tell which one it came from. One word may
 * also stand under two fields: the German "Vertragsnummer" is listed for both "policy.number" and
 * "customer.number", and the Spanish "vence" for both "due.date" and "expiry.date". A word alone
 * therefore does not settle which field is meant. The list is built anew on each call, so changing
 * the result leaves the table untouched.
 */
function wordsOf(id: string): string[] {
  // Languages come in the order of the table, and words in the order of their list. A language
  // without the field adds nothing, thanks to the optional chaining and the empty fallback:
  // "bank.swift" has no English or Vietnamese entry here, so its list opens with the German
  // "BIC-Code" and reaches 11 words by the Polish ones. Two of those are repeats, as Spanish and
  // Portuguese share "código BIC" and "código SWIFT", and nothing removes them. An id that no
  // language lists gives an empty array. Words are not trimmed or folded, so a space beside a "|"
  // would become part of the word, and a doubled "|" would yield an empty one.
  return Object.values(FIELD_WORDS).flatMap((words) => words[id]?.split('|') ?? []);
}
