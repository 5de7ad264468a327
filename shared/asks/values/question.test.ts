/*
 * Checks questions for a value in two stages. Phrases first go through asksForValue alone, which
 * must part asks for a value from asks for a file. Then whole questions run the full path:
 * valueQuestion parses the ask, readPaper reads the paper texts, and answerTo picks the values.
 * Each question sees the same ten papers, so the right paper has to win over nine others.
 */
import { expect, test } from 'vitest';
import { asksForValue } from '../reader/wanted.ts';
import { answerTo } from './answer.ts';
import { readPaper } from './paper.ts';
import { valueQuestion } from './question.ts';

/** As people type them into the search line, after a file or after a value. */
const FILES =
  'the electric bill|rent receipt March|my passport|insurance policy car|account number change form|the letter about the deposit|invoice 0815|phone bill October|email from Anna|code of conduct|end of year report|birthday photos|Rechnung Strom September|Mietvertrag|Miete August|Quittung Miete|Kontoauszug Juli|die Rechnung vom Zahnarzt|factura de la luz|contrato de alquiler|la carta del banco|bulletin de paie août|loyer octobre quittance|bolletta gas|patente di Marco|huurcontract|fatura da água|umowa najmu|hợp đồng thuê nhà|hóa đơn tiền điện';
const VALUES =
  "Anna's email address|policy number car insurance|when is the dentist appointment|Kundennummer Stadtwerke|Wie hoch ist die Kaution?|bis wann läuft mein Handyvertrag|¿cuándo vence la factura del agua?|teléfono del casero|numéro de client eau|quand se termine le bail|codice fiscale di Matteo|quanto costa l'asilo|hoeveel krijgen we terug van de energie|quando acaba o seguro do carro?|numer klienta Energia Bałtyk|tiền nước tháng 9 bao nhiêu|hur hög är hyran|hvor meget er huslejen|paljonko sähkölasku on|kira ne kadar|сколько платить за электричество";

test('the search line knows what is after a value, in every language, and leaves the others to the search', () => {
  // Filtering, and not counting, makes a failure list the very phrases that went to the wrong
  // side.
  expect(FILES.split('|').filter(asksForValue)).toEqual([]);
  expect(VALUES.split('|').filter((ask) => !asksForValue(ask))).toEqual([]);
});

/**
 * The key serves as both id and name of a paper. Several texts hold rivals for one question: four
 * people with a phone number each, or a lease and an insurance card that both carry an end date.
 */
const PAPERS: Readonly<Record<string, string>> = {
  'Personalausweis.txt': 'PERSONALAUSWEIS / IDENTITY CARD\nAusweis-Nr. L01X00T47\nName MUSTERMANN',
  'phones.txt':
    'Anna Keane, phone: 555-0101\nBen Okafor, phone: 555-0102\nCleo Marsh, phone: 555-0103\nDee Roth, phone: 555-0104',
  'Invoice 77.txt': 'Harbour Coffee GmbH\nInvoice 77\nVAT number: DE136695976\nTotal due 84,00 €',
  'Lease.txt': 'Residential Lease\nTermination date: March 31, 2027\nMonthly rent $1,200.00',
  'Card.txt':
    'Harbour Mutual\nInsurance Identification Card\nPolicy number HM-4471-22\nExpires 12/31/2026\n2019 Subaru Outback',
  'Führerschein.txt': 'FÜHRERSCHEIN\n1. MUSTERMANN\n2. ERIKA\n4b. 31.01.2035\n5. B072RRE2I55',
  'Power.txt': 'Maine Power\nService address: 120 Harbor Road, Portland, ME 04101\nEIN 12-3456789',
  'Gas.txt':
    'Erdgas Süd GmbH\nKundennr. 5 118 204 Rechnungsnr. 441820\nGasverbrauch 14.220 kWh\nRestbetrag 132,30 €',
  'Service.txt': 'Priors Park Garage\nCar service\nNext service due at 71,000 miles\nTotal inc VAT £368.35',
  'Fibre.txt': 'Contrat fibre\nPrix : 31,99 € par mois pendant 12 mois, puis 41,99 €',
};

test.each([
  ['my ID card number', 'L01X00T47'],
  ["Ben's phone number", '555-0102'],
  ["Eve's phone number", ''],
  ["what's your VAT number", 'DE136695976'],
  ['when does my lease end', '2027-03-31'],
  ['when does my car insurance expire', '2026-12-31'],
  ['Führerscheinnummer', 'B072RRE2I55'],
  ['address of Maine Power', '120 Harbor Road, Portland, ME 04101'],
  ['Kundennummer Erdgas Süd', '5 118 204'],
  ['how much was the car service', '£368.35'],
  ["combien coûte l'internet fibre", '31,99 €'],
  ['Wie hoch ist die Stromrechnung', ''],
  ['how much is the total', ''],
])('"%s" is told: %s', (ask, value) => {
  // Months count from zero in Date.UTC, so 9 is October.
  const papers = Object.entries(PAPERS).map(([name, text]) =>
    readPaper({ id: name, name, text, sensitive: [], mtimeMs: Date.UTC(2026, 9, 10) }, 2026),
  );
  // The own names are what ties "my" to a holder. valueQuestion gives undefined for an ask that it
  // takes for a file, so such a row fails here too.
  const told = answerTo(valueQuestion(ask)!, papers, { own: ['erika', 'mustermann'] }).values;
  // Joining the whole list means that a second value beside the right one fails the row. An empty
  // list joins to an empty string.
  expect(told.map((found) => found.value).join(' | ')).toBe(value);
});
