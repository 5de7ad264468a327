import { expect, test } from 'vitest';
import { isAboutPerson } from './about-person.ts';
import { detectSensitive, sensitiveChecks } from './checks.ts';

const PASSPORT_ZONE =
  'P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<\nL898902C36UTO7408122F1204159ZE184226B<<<<<10';

/** Papers with the labels that they earn, in their order. */
const PRIVATE: [name: string, text: string, labels: string][] = [
  [
    'scan1.pdf',
    'Form W-9 Request for Taxpayer Identification Number and Certification\nName: Harbor Light LLC\nAddress: 12 Quay St\nEmployer identification number 12-3456789',
    'tax-id',
  ],
  ['letter.txt', "Our employer's ID number is 12-3456789", 'tax-id'],
  ['letter.txt', 'Our employer’s ID number is 12-3456789', 'tax-id'],
  ['letter.txt', 'Ann, National Insurance number QQ 12 34 56 C', 'id-number'],
  ['W-2_2023.pdf', '', 'tax-id'],
  ['Gehälter 2026.xlsx', 'Name Gehalt\nAnna 4200\nBen 3900', 'salary'],
  ['Salaires_2026.xlsx', '', 'salary'],
  ['Kontoauszüge 2025.zip', '', 'bank-account'],
  ['Steuererklärungen.pdf', '', 'tax-id'],
  ['Reisepässe.pdf', '', 'id-number'],
  ['letter.txt', 'Hi Ann,\nyour number is 219-09-7777.', 'ssn'],
  ['letter.txt', 'Social Security no. 219 09 7777', 'ssn'],
  [
    'jan.pdf',
    'Account Statement\nChecking Account\nAccount number 000123456789\nRouting number 021000021\nBeginning balance $1,204.00\nEnding balance $900.10\nChase Bank',
    'bank-account',
  ],
  ['pay.txt', 'Please pay to DE89 3704 0044 0532 0130 00, thanks', 'iban'],
  ['card.jpg', 'VISA\n4539 1488 0343 6467\nVALID THRU 09/27\nANNA BERG', 'card'],
  ['scan.png', PASSPORT_ZONE, 'id-number'],
  ['scan.png', 'L898902C36UTO7408122F1204159ZE184226B<<<<<10', 'id-number'],
  [
    'img.jpg',
    'CĂN CƯỚC CÔNG DÂN\nSố: 001099012345\nHọ và tên: NGUYỄN VĂN AN\nNgày sinh: 01/02/1999\nGiới tính: Nam\nQuốc tịch: Việt Nam',
    'id-number',
  ],
  [
    'scan.pdf',
    'BUNDESREPUBLIK DEUTSCHLAND\nPERSONALAUSWEIS\nName MUSTERMANN\nVornamen ERIKA\nGeburtstag 12.08.1964\nGültig bis 31.10.2030\nL01X00T47',
    'id-number',
  ],
  ['scan.jpg', 'CALIFORNIA\nDL I1234568\n4a ISS 08/31/2019 4b EXP 08/31/2024\nLN CARDHOLDER', 'id-number'],
  ['scan.jpg', '居民 身份 证\n姓名 张三\n公民身份号码 11010519491231002X', 'id-number'],
  ['a.pdf', 'Earnings Statement\nPay period 1 Jan - 15 Jan\nGross pay $3,200.00\nNet pay $2,410.55', 'salary'],
  ['a.pdf', 'Phiếu lương tháng 5\nLương cơ bản 15.000.000 đ\nThực lĩnh 13.250.000 đ', 'salary'],
  ['notes.txt', 'wifi password: sunny-harbor-42', 'secret'],
  ['.env', '', 'secret'],
  ['config.txt', 'DB_HOST=localhost\nDB_PASSWORD=xk29fjQ!', 'secret'],
  ['boat.txt', 'The password for the boat is seagull', 'secret'],
  ['ghi chú.txt', 'Mật khẩu email là hoahong99', 'secret'],
  ['rent.txt', 'Check in after 3pm. The lockbox code is 4417.', 'secret'],
  ['netflix.txt', 'user: ann@example.com\npass: Moon!light77', 'secret'],
  ['login.txt', 'Username annb\nPassword\nMoon!light77', 'secret'],
  ['nhà.txt', 'mật khẩu wifi nhà là: conmeo2019', 'secret'],
  ['casa.txt', 'contraseña del wifi: barco2024azul', 'secret'],
  ['メモ.txt', 'パスワードは sakura2024 です', 'secret'],
  ['mail.txt', 'Apple ID: ann@example.com\nPassword - Harbor!2026', 'secret'],
  ['router.txt', 'Router login: admin / Tr0ub4dor', 'secret'],
  ['codes.txt', 'Recovery codes\n8f3k-29dk\n9dk2-ff83', 'secret'],
  ['Backup-codes-anna.txt', '', 'secret'],
  ['Wiederherstellungscodes.txt', '', 'secret'],
  ['Mã_dự_phòng.txt', '', 'secret'],
  ['mail.pdf', 'SAVE YOUR BACKUP CODES\nKeep them somewhere safe.\n\n1. 4820 2901\n2. 1182 9930', 'secret'],
  ['conto.txt', 'Codici di recupero\n8820-1192', 'secret'],
  [
    'note.txt',
    'Recovery phrase\n1. army\n2. van\n3. defense\n4. carry\n5. jealous\n6. true\n7. garbage\n8. claim\n9. echo\n10. media\n11. make\n12. crunch',
    'secret',
  ],
  ['ledger.txt', 'army van defense carry jealous true garbage claim echo media make crunch', 'secret'],
  ['cards.txt', 'Visa PIN 4821', 'secret'],
  ['sim.txt', 'PIN1: 0812 PUK1: 77120098', 'secret'],
  ['Notiz.txt', 'Alarmanlage Code 7731, Haustür offen', 'secret'],
  ['fritzbox.txt', 'WLAN-Schlüssel: 77821990213388120012', 'secret'],
  ['netbank.txt', 'Bruger: anna77 Adgangskode: Sommer-2024', 'secret'],
  ['account.txt', 'Forum: ann@example.com / sunnyboat99x', 'secret'],
  ['brief.txt', 'Die neue PIN für Ihre Girocard: 4821', 'secret'],
  ['db.txt', 'see postgres://admin:s3cr3tpw@db.example.com/main', 'secret'],
  ['letter.txt', 'Codice fiscale: RSSMRA85T10A562S', 'id-number'],
  ['key.txt', '-----BEGIN RSA PRIVATE KEY-----\nMIIE...', 'secret'],
  [
    'class 5b.csv',
    'Student, Midterm grade, Final grade\nAnn Lee 87 91\nBo Chan 76 80\nCy Diaz 90 94\nDi Moore 66 71',
    'student-record',
  ],
  [
    'a.pdf',
    'DISCHARGE SUMMARY\nPatient: John Doe\nDiagnosis: Pneumonia\nDate of admission: 03/04/2024',
    'medical',
  ],
  ['a.pdf', 'Hemoglobin 13.5 g/dL 12.0-16.0\nGlucose 92 mg/dL 70-99\nCreatinine 0.9 mg/dL 0.6-1.2', 'medical'],
  ['card.png', 'HEALTH INSURANCE CARD\nMember ID XYZ123456789\nGroup No 55510\nRxBIN 610014', 'insurance'],
  [
    'bp.pdf',
    'BOARDING PASS\nLEE/ANN\nHAN - SGN\nFlight VN 213\nGate 5 Seat 12A\nBoarding time 08:15',
    'travel',
  ],
];

/** What only looks private. */
const HARMLESS: [name: string, text: string][] = [
  ['gift.txt', 'Your gift card\n6006 4912 3456 7896\nPIN 4417\nEnjoy $50 at Harbor Books'],
  [
    'fair.txt',
    'An enamel pin 2026 for each guest. PIN 2026 CONFERENCE. Our office: MG Road, Bengaluru, PIN 560001',
  ],
  [
    'wallets.md',
    'What is a recovery phrase?\nA recovery phrase is a list of words that lets you open your wallet again, whatever happens.',
  ],
  ['signing in.md', 'Backup codes\nThey let you sign in when your phone is lost. Print them.'],
  ['test.md', 'Use 4242 4242 4242 4242 as the card number, valid thru 12/30, any CVC.'],
  [
    'trip.txt',
    'Bring your passport and your boarding pass. We meet at the gate at eight. The flight takes two hours, and lunch is on board.',
  ],
  ['order.txt', 'Order no. 219-09-7777\nThank you for shopping.'],
  ['part.txt', 'Part A-219-09-7777 is back in stock.'],
  ['How to fill in form W-2.pdf', 'This guide explains each box.'],
  ['password policy.txt', 'Password: must have eight characters. Your password is required at each start.'],
  ['readme.md', 'API_KEY=<your key here>\nSECRET_TOKEN=$(token)\nPASSWORD=changeme'],
  ['parcel.txt', 'Tracking 234123412346\nShip date 03/04/2024'],
  [
    'invoice.txt',
    'Invoice No: 20240117\nDate: 17/01/2024\nCustomer: Harbor Books\nTotal: $120.00\nPhone: 555 123 4567',
  ],
  ['form.ts', "const token = await next();\nsend({ password: form.password, secret: 'string' });"],
  ['news.txt', 'The private key is compromised, so the server gets a new one.'],
  ['form.txt', 'Email\nPassword\nConfirm password\nForgot password?'],
  [
    'help.txt',
    'Reset your password: https://example.com/reset/a1b2c3. The password for step 2 is sent by mail.',
  ],
  ['exam.txt', 'Pass: 4500 students. The ski pass 2024 is dear. Door codes change often.'],
  ['setup.md', 'postgres://user:password@localhost/db, then http://localhost:8080/a@b'],
  ['agenda.txt', '4a Budget\n4b Boats\nNext meeting 12/06/2025'],
  ['recipe.txt', 'Serves: 4\nTime: 30 min\nFlour: 250 g\nSugar: 100 g\nButter: 125 g'],
  ['minutes.txt', 'Meeting of 12 June 2025\nPresent: Ann, Bo\nBudget: $12,000\nNext meeting: 19 June 2025'],
  ['code.ts', "const html = '<div><<<<<<<</div>'; function parse(text) { return text.split('<'); }"],
  ['bao-gia.txt', 'Báo giá\nSố lượng: 20\nĐơn giá: 150.000 đ\nThành tiền: 3.000.000 đ'],
  ['travel blog.txt', 'How we lost our passports in Rome, and what the embassy did about it.'],
  ['jobs.txt', 'We offer a fair salary. Apply by 3 May 2025.'],
];

test.each(PRIVATE)('%s is private: %j', (name, text, labels) => {
  expect(detectSensitive({ fileName: name }, text).join()).toBe(labels);
});

test.each(HARMLESS)('%s is harmless: %j', (name, text) => {
  expect(detectSensitive({ fileName: name }, text)).toEqual([]);
});

test('what is no text has nothing to hide, and the tests keep their order', () => {
  const checks = sensitiveChecks(undefined, 7)!;
  expect(checks.filter(([, isIt]) => isIt())).toEqual([]);
  expect(checks.map(([label]) => label).join()).toBe(
    'tax-id,tax-id,ssn,bank-account,bank-account,iban,card,card,id-number,id-number,id-number,id-number,id-number,id-number,salary,salary,secret,student-record,medical,medical,insurance,travel,travel',
  );
});

test.each([
  ['Notfallcodes Google.txt', '1. 7729 1182\n2. 9930 0021', true],
  ['keybox.txt', 'Key box by the door: 4417', true],
  ['codes maison.txt', 'Alarme 5512, portail 8830', true],
  ['Két sắt.txt', 'Mã két sắt: 5512', true],
  ['Schließfach.txt', 'Kombination 4-8-1-9', true],
  ['netflix.txt', 'netflix anna@example.com sunnyboat77', true],
  ['Google.txt', '8492 1033\n7731 0092', true],
  ['Appartement.txt', 'Digicode portail 45B21', true],
  ['Kod do bramy.txt', 'Brama: 5521#', true],
  ['Zahlenschloss.txt', '3-8-1-9', true],
  ['years.txt', '2019\n2020', false],
  ['order.txt', '12 chairs, 4 tables, order 4471', false],
  ['dress code.txt', 'Dress code for the party: black tie, 19:00', false],
  ['bus.txt', 'Bus 4471 leaves at 08:12', false],
  ['wifi repair.txt', 'The wifi in room 12 is slow, call the provider.', false],
])('a short note that may let somebody in waits for its owner: %s', (name, text, isHeld) => {
  expect(isAboutPerson(text, { name })).toBe(isHeld);
});
