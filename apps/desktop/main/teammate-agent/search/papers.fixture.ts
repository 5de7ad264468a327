// What lies in a shared folder: the papers of two people, and those of the office that they run.

export const PAPERS: Readonly<Record<string, readonly string[]>> = {
  'Papers/Passport Ben.txt': [
    'UNITED KINGDOM OF GREAT BRITAIN AND NORTHERN IRELAND',
    'Passport No. 517384920',
    'Surname OKAFOR',
    'Given names BEN CHIDI',
    'Date of birth 12 May 1988',
    'Date of expiry 04 Sep 2031',
  ],
  'Papers/scan 0031.txt': [
    'REPUBLIC OF IRELAND',
    'Passport No. LE7720194',
    'Surname KEANE',
    'Given names ANNA MARIA',
    'Date of birth 02 Feb 1990',
    'Date of expiry 11 Mar 2029',
  ],
  'Papers/Lease Harbour Street 7.txt': [
    'Lease agreement',
    'Harbour Street 7, second floor, from 1 June 2024 to 31 May 2029',
    'Landlord: Rossi Properties Ltd',
    'Signed by both parties on 3 May 2024',
  ],
  'Papers/Lease draft.txt': [
    'Lease agreement',
    'DRAFT',
    'Harbour Street 7, from 1 June 2024',
    'not yet signed',
  ],
  'Papers/Lease 2019.txt': ['Lease agreement', 'Mill Lane 2, from 2019', 'Signed on 4 January 2019'],
  'Pay/Payslip 2026-10 AL.txt': [
    'Payslip October 2026',
    'Employee name: Ada Lindqvist',
    'Manager: Ben Okafor',
    'Gross pay 4,100.00',
    'Net pay 2,870.00',
  ],
  'Pay/Payslip 2026-10 BO.txt': [
    'Payslip October 2026',
    'Employee name: Ben Okafor',
    'Gross pay 5,000.00',
    'Net pay 3,410.00',
  ],
  'Pay/Payslip 2026-11 BO.txt': [
    'Payslip November 2026',
    'Employee name: Ben Okafor',
    'Gross pay 5,000.00',
    'Net pay 3,412.00',
  ],
  'Invoices/Invoice 0331.txt': [
    'Invoice 0331',
    'Harbour Coffee, March 2026',
    'Total $84.00',
    'Paid in full, thank you',
  ],
  'Invoices/Invoice 0418.txt': [
    'Invoice 0418',
    'Harbour Coffee, November 2026',
    'Total $91.00',
    'Payment overdue: this invoice is unpaid',
  ],
  'Invoices/Invoice 77 Nordlicht.txt': ['Invoice 77', 'Nordlicht Print, May 2026', 'Total due $1,234.50'],
  'Invoices/Rechnung Telekom November.txt': [
    'Telekom Deutschland',
    'Rechnung INV-2026/0042 für November 2026',
    'Gesamtbetrag 49,95 €',
  ],
  'Invoices/EVN 03-2026.txt': [
    'HÓA ĐƠN TIỀN ĐIỆN',
    'Tháng 3 năm 2026',
    'Khách hàng: Okafor',
    'Tổng cộng: 512.000 đồng',
  ],
  'Invoices/EVN 04-2026.txt': [
    'HÓA ĐƠN TIỀN ĐIỆN',
    'Tháng 4 năm 2026',
    'Khách hàng: Okafor',
    'Tổng cộng: 498.000 đồng',
  ],
  'Invoices/1C26TAA-118.xml': [
    '<HDon><DLHDon><TTChung><SHDon>118</SHDon><NLap>2026-06-12</NLap></TTChung><NDHDon>',
    '<NBan><Ten>CÔNG TY TNHH IN HOA SEN</Ten><MST>0100109106</MST></NBan>',
    '<NMua><Ten>Harbour Works LLC</Ten></NMua><TToan><TgTTTBSo>2750000</TgTTTBSo></TToan>',
    '</NDHDon></DLHDon></HDon>',
  ],
  'Office/EIN letter.txt': [
    'Department of the Treasury',
    'Harbour Works LLC',
    'Employer Identification Number: 12-3456789',
  ],
  'Office/Bank letter.txt': [
    'Mercury Bank',
    'Harbour Works LLC',
    'Account number: 4417009321, card 4111 1111 1111 1111',
  ],
  'Office/Minutes of the month.txt': ['Minutes of the month', 'Next month: new lamps for the month of lights'],
  'Office/Notes on the move.txt': [
    'Who packs what',
    'Ben: the passport office is closed on Fridays',
    'Anna: boxes',
  ],
};
