// The formats in which a page leaves the program.
export const EXPORT_FORMATS = [
  'pdf',
  'pptx',
  'docx',
  'xlsx',
  'csv',
  'md',
  'txt',
  'html',
  'odt',
  'rtf',
  'epub',
] as const;

export type ExportFormat = (typeof EXPORT_FORMATS)[number];
