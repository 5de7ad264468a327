// Words by which people call what is nobody else's business, beyond the names of papers, which `shared/asks/families` has in
// all languages: English, Vietnamese, Spanish, French, German and Portuguese ones. Each list has "|" between its words.
import { termSource } from '../../asks/sensitive/term-patterns.ts';
import { fold } from '../../text/fold.ts';

const MONEY =
  'bank account|bank accounts|bank details|account number|account numbers|credit card|credit cards|debit card|salary|salaries|wage|wages|paycheck|paychecks|payroll|severance|pension|inheritance|debt|debts|bankruptcy|net worth|taxes|overdue notice|collection agency|debt collection|loan default|foreclosure|repossession|' +
  'giấy nợ|khoản nợ|tài khoản ngân hàng|số tài khoản|thẻ tín dụng|tiền lương|lương|thừa kế|' +
  'seguridad social|vida laboral|cuenta bancaria|tarjeta de crédito|sueldo|salario|finiquito|deuda|deudas|herencia|impuestos|hacienda|' +
  'sécurité sociale|compte bancaire|carte bancaire|relevé d’identité bancaire|relevé d identité bancaire|salaire|dette|dettes|impôt|impôts|succession|pension alimentaire|mise en demeure|surendettement|' +
  'steuer|steuern|gehalt|lohn|rente|bankverbindung|kreditkarte|kreditkarten|schulden|erbe|erbschaft|erbschein|schufa|mahnung|mahnungen|mahnbescheid|inkasso|pfändung|vollstreckungsbescheid|insolvenz|' +
  'segurança social|conta bancária|cartão de crédito|salário|dívida|dívidas|herança|imposto|impostos|irs';

const HEALTH =
  'allergy test|allergy tests|blood pressure|blood sugar|glucose|insulin|cancer|chemo|chemotherapy|weight log|period tracker|medical|diagnosis|diagnoses|biopsy|blood test|blood tests|blood work|pregnancy|pregnant|ultrasound|ivf|fertility|miscarriage|abortion|therapy|therapist|counselling|counseling|psychiatrist|psychiatric|psychologist|psychological evaluation|depression|anxiety|rehab|addiction|surgery|hospital|hiv|std test|sti test|std results|sti results|disability|' +
  'huyết áp|tiểu đường|bệnh|bệnh án|khám bệnh|siêu âm|mang thai|thai sản|chẩn đoán|trầm cảm|' +
  'médico|médica|diagnóstico|análisis de sangre|embarazo|ecografía|terapia|psicólogo|psicóloga|psiquiatra|baja médica|historia clínica|presión arterial|glucosa|prueba de alergia|' +
  'médical|médicale|médecin|prise de sang|bilan sanguin|grossesse|échographie|thérapie|psychologue|psychiatre|arrêt maladie|tension artérielle|glycémie|test d’allergie|test d allergie|' +
  'diagnose|diagnosen|blutbild|blutwerte|laborwerte|schwangerschaft|ultraschall|therapie|psychotherapie|psychiater|krankheit|klinik|therapieplan|allergietest|blutdruck|blutzucker|' +
  'exame de sangue|exames de sangue|exames médicos|gravidez|ultrassom|ecografia|psicóloga|psiquiatra|atestado médico|hospitalar|pressão arterial|glicemia';

const LAW_AND_WORK =
  'divorce|custody|my will|our will|our wills|alimony|child support|prenup|restraining order|court order|letter from the court|eviction|subpoena|lawsuit|police report|probation|adoption papers|dismissal|termination letter|notice of termination|warning letter|disciplinary|grievance|harassment|job search|job hunt|' +
  'ly hôn|nuôi con|thôi việc|nghỉ việc|kỷ luật|tiền án|' +
  'certificado de nacimiento|divorcio|custodia|demanda judicial|denuncia|despido|acoso|desahucio|' +
  'certificat de naissance|garde des enfants|plainte|licenciement|harcèlement|casier judiciaire|avis d’expulsion|avis d expulsion|' +
  'scheidung|sorgerecht|strafbefehl|kündigung|abmahnung|räumungsklage|gerichtsbescheid|aufhebungsvertrag|bewerbung|bewerbungen|' +
  'divórcio|guarda dos filhos|despedimento|demissão|rescisão|assédio|despejo';

const SECRETS =
  'password|passwords|passphrase|passcode|passcodes|pin code|pin codes|recovery code|recovery codes|recovery key|backup codes|seed phrase|private key|credentials|logins|login|access codes|2fa|id rsa|ssh key|ssh keys|keepass|api key|api keys|' +
  'mật khẩu|mã pin|mã khôi phục|contraseña|contraseñas|claves|mot de passe|mots de passe|identifiants|' +
  'passwort|passwörter|kennwort|kennwörter|zugangsdaten|senha|senhas|palavra passe|palavras passe';

const OWN =
  'private|personal|confidential|top secret|my secret|secrets|do not open|dont open|don’t open|keep out|diary|diaries|my journal|love letter|love letters|affair|goodbye letter|suicide|dating|tinder|nude|nudes|naked|sex|sexy|porn|nsfw|xxx|erotic|lingerie|boudoir|' +
  'cá nhân|riêng tư|bí mật|nhật ký|thư tình|khỏa thân|nhạy cảm|' +
  'privado|privada|privados|privadas|confidencial|mi diario|diario íntimo|diario personal|carta de amor|cartas de amor|desnudo|desnuda|desnudos|' +
  'privé|privée|privés|confidentiel|confidentielle|journal intime|lettre d’amour|lettre d amour|lettres d’amour|photos nues|intime|' +
  'privat|private|privates|vertraulich|streng geheim|tagebuch|liebesbrief|liebesbriefe|nackt|nacktfotos|persönlich|' +
  'pessoal|pessoais|segredo|segredos|meu diário|querido diário|nua|nuas';

/** What people call their own in the app's other languages, and what they keep their passwords in. */
const OWN_ELSEWHERE =
  'privato|privata|privati|personale|personali|riservato|riservata|riservati|confidenziale|segreto|segreti|personnel|personnelle|personnels|geheim|' +
  'privaat|vertrouwelijk|persoonlijk|dagboek|wachtwoord|wachtwoorden|fortrolig|fortroligt|personlig|personligt|personlige|personliga|hemlig|hemligt|hemmelig|konfidentiellt|dagbok|dagbog|lösenord|passord|adgangskode|adgangskoder|einkamál|einkaskjöl|persónulegt|trúnaðarmál|lykilorð|' +
  'yksityinen|yksityiset|yksityistä|henkilökohtainen|henkilökohtaiset|henkilökohtaista|luottamuksellinen|salainen|päiväkirja|salasana|salasanat|privaatne|isiklik|isiklikud|salajane|päevik|paroolid|magán|személyes|bizalmas|titkos|jelszó|jelszavak|' +
  'prywatne|prywatny|prywatna|osobiste|poufne|tajne|pamiętnik|hasło|hasła|soukromé|soukromý|soukromá|osobní|důvěrné|heslo|hesla|súkromné|osobné|dôverné|privatno|osobno|povjerljivo|lozinka|lozinke|zasebno|osebno|zaupno|geslo|gesla|privāts|privāti|personīgi|konfidenciāli|privatu|asmeninis|asmeniniai|konfidencialu|slaptažodžiai|' +
  'личное|личные|личный|личная|лично|лични|личен|приватно|приватное|конфиденциально|конфиденциальное|поверително|секретно|дневник|пароль|пароли|ιδιωτικό|ιδιωτικά|προσωπικό|προσωπικά|εμπιστευτικό|εμπιστευτικά|απόρρητο|' +
  'özel|kişisel|gizli|şifre|şifreler|pribadi|rahasia|peribadi|kata sandi|kata laluan|binafsi|خاص|خاصة|شخصي|شخصية|سري|سرية|كلمات المرور|نجی|ذاتی|خفیہ|פרטי|אישי|סודי|חסוי|סיסמאות|' +
  'निजी|व्यक्तिगत|गोपनीय|पासवर्ड|खाजगी|वैयक्तिक|ব্যক্তিগত|গোপনীয়|தனிப்பட்ட|ரகசியம்|వ్యక్తిగత|రహస్యం';
/** Written without spaces. "每个人" is everybody, and "역사적" historical. */
const OWN_UNSPACED =
  '私人|私密|(?<![一二两兩三四五六七八九十几幾每多各整百千])[个個]人|机密|機密|保密|绝密|日记|日記|密码|密碼|プライベート|秘密|極秘|パスワード|개인|(?<![가-힣])사적|비공개|비밀|기밀|일기장';

const LETTER = '[\\p{L}\\p{M}\\p{N}]';
const ELSEWHERE = `(?<!${LETTER})(?:ال|ה)?(?:${fold(OWN_ELSEWHERE.normalize('NFC'))})(?!${LETTER})|${OWN_UNSPACED}`;

const ALL = [MONEY, HEALTH, LAW_AND_WORK, SECRETS, OWN];

/** What people call their own, whatever it is about. In a folded text, as whole words. */
export const OWN_WORDS = new RegExp(`${termSource(OWN)}|${ELSEWHERE}`, 'u');

/** In a folded text, as whole words. */
export const PRIVATE_WORDS = new RegExp(`${termSource(...ALL)}|${ELSEWHERE}`, 'u');

/** As telling inside of longer words: "mypasswords2024", "Lohnsteuerbescheid". */
const INSIDE =
  'password|passwort|kennwort|contrasena|motdepasse|matkhau|passport|reisepass|payslip|paystub|payroll|bankstatement|accountstatement|taxreturn|birthcertificate|driverlicen|driverslicen|drivinglicen|socialsecurity|medicalrecord|' +
  'steuererkl|steuerbescheid|steuernummer|steuerberat|einkommensteuer|lohnsteuer|gehaltsab|gehaltszettel|gehaltserh|jahresgehalt|monatsgehalt|lohnabrechnung|lohnzettel|kontoauszug|kreditkarte|schwanger|krankmeld|krankschreib|krankenkasse|krankenversicherung|rentenbescheid|rentenversicherung|arztbrief|arztbericht|arztrechnung|' +
  'befundbericht|laborbefund|scheidung|sorgerecht|kundigung|kuendigung|bewerbung|tagebuch|fuhrerschein|fuehrerschein|personalausweis|fuhrungszeugnis|' +
  'fichedepaie|bulletindepaie|bulletindesalaire|relevedecompte|avisdimposition|extractobancario|estadodecuenta|extratobancario|impostoderenda|bangluong|hochieu|giaykhaisinh';
/** Shorter words stand in too many others when their spaces are gone. */
const SHORTEST_JOINED = 9;

/** Words written without their spaces, in a folded text. */
export const JOINED_PRIVATE = new RegExp(
  [
    INSIDE,
    ...ALL.flatMap((list) => list.split('|'))
      .filter((term) => /\s/.test(term))
      .map((term) => fold(term.normalize('NFC')).replace(/\P{L}/gu, ''))
      .filter((term) => term.length >= SHORTEST_JOINED),
  ].join('|'),
  'u',
);

/** In capitals only: a pin can hold a note, and a rib be fried. */
export const PRIVATE_CAPITALS =
  /(?<![\p{L}\p{N}])(?:ID|PIN|PUK|SSN|CV|MRI|HIV|RIB|DNI|NIE|CPF|CNH|CCCD|CMND|BHYT|BHXH)(?![\p{L}\p{N}])/u;

/** Harmless words that hold one of those. */
export const LOOK_ALIKES = /(?:ank(?:ü|ue)ndigung|erkundigung|entscheidung|unterscheidung)\p{L}*/giu;
