export type DateOrder = 'dmy' | 'mdy';

export type SensitiveLabel =
  | 'tax-id'
  | 'ssn'
  | 'bank-account'
  | 'iban'
  | 'card'
  | 'id-number'
  | 'salary'
  | 'secret'
  | 'student-record'
  | 'medical'
  | 'insurance'
  | 'travel';

/** A document that may hold the answer, as the caller hands it in. */
export interface DocRecord {
  /** The file's reference; the answer names its source by it. */
  id: string;
  name: string;
  text: string;
  sensitive: SensitiveLabel[];
  mtimeMs: number;
  /** The document's own date, as an ISO date. */
  docDate?: string;
}

/** A field of a machine-readable zone; `valid` when its check digit holds. */
export interface CheckedValue {
  value: string;
  valid: boolean;
}

/** The machine-readable zone of a passport, visa or identity card. */
export interface MrzReading {
  /** "P" for passports, "V" for visas; any other letter is an identity card's. */
  docType: string;
  format: 'TD1' | 'TD2' | 'TD3';
  /** The prepared line on which the zone begins. */
  line: number;
  number: CheckedValue;
  /** ISO dates, empty where they don't read. */
  birth: CheckedValue;
  expiry: CheckedValue;
  nationality: string;
  sex: 'M' | 'F' | 'X' | '';
}

/** One value, found in one document. */
export interface FactPick {
  rec: DocRecord;
  value: string;
  /** The whole line that shows the value. */
  line: string;
  /** The line above it, which may say what the value is. */
  above?: string;
  span: [start: number, end: number];
  /** What the value means, where it is a date. */
  date?: string;
  /** The machine-readable zone proved the value. */
  mrz?: true;
}

/** A line of a document, with the page that it stands on. */
export interface DocumentLine {
  text: string;
  page?: number;
}

/** A document as the readers of fields take it. */
export interface DocumentText {
  lines: DocumentLine[];
  /** The fields of a PDF form, by their keys. */
  acroform?: Record<string, string>;
  /** The texts of an electronic invoice, by the path of their tags. */
  xml?: Record<string, string[]>;
}

/** A field's value, found in a document. */
export interface FieldHit {
  field: string;
  /** In the form in which the field answers. */
  value: string;
  /** -1 where the value stands on no line of text. */
  line: number;
  /** Where it stands in its line, or else in `ctx`. */
  start: number;
  end: number;
  block: 'seller' | 'buyer' | null;
  source: 'lines' | 'acroform' | 'einvoice-xml';
  /** The field has a check, and the value passed it. */
  validated: boolean;
  score: number;
  label?: string;
  /** Label and value, where no line shows them. */
  ctx?: string;
  /** Its digits were printed in boxes. */
  boxSplit?: boolean;
  order?: DateOrder;
  partyName?: string;
  bank?: string;
}
