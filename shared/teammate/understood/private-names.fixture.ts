// Names of files as people have them, half of them nobody else's business.

export const PRIVATE_NAMES = `
Passport scan.pdf
my_passport_2021.jpg
Ada - ID card front.png
DrivingLicenceBack.jpeg
birth-certificate Nora.pdf
BankStatement_2024-03.pdf
bank statement march.pdf
credit card statement 08.pdf
payslip-2024-11.pdf
PaystubOct.pdf
Salary review notes.docx
W-2 2023.pdf
w2.pdf
1099-MISC.pdf
Form 1040 (2022).pdf
P60 2023-24.pdf
Tax return 2022 final.pdf
taxes 2024.xlsx
Blood test results.pdf
Allergy test.pdf
Blood pressure log.xlsx
Therapieplan.pdf
period tracker.csv
eviction notice.pdf
Letter from the court.pdf
Mahnung.pdf
Pfändung.pdf
mise en demeure.pdf
huyết áp.xlsx
ultrasound week 12.jpg
Therapy notes.docx
prescription Dr Lang.pdf
HIV test.pdf
Hospital discharge letter.pdf
Divorce settlement draft 3.docx
Custody schedule.xlsx
Last will and testament.docx
My will.docx
resignation letter.docx
Termination letter.pdf
CV Ada Lindqvist.pdf
Cover letter Harbour.docx
passwords.txt
mypasswords2024.xlsx
recovery codes.txt
PIN.txt
wallet seed phrase.txt
Private.docx
do not open.zip
Diary 2019.docx
love letter.txt
IMG_nude_02.jpg
Debts and who I owe.xlsx
Hộ chiếu của mẹ.pdf
Căn cước công dân.jpg
CCCD mặt trước.png
Bảng lương tháng 3.xlsx
Sao kê ngân hàng 2024.pdf
Kết quả xét nghiệm máu.pdf
Giấy khai sinh.pdf
Mật khẩu wifi và ngân hàng.txt
Đơn ly hôn.docx
Nhật ký 2020.docx
Siêu âm tuần 20.jpg
Ảnh riêng tư.zip
Bệnh án bố.pdf
Pasaporte Marta.pdf
DNI por detrás.jpg
Nómina marzo 2024.pdf
Extracto bancario enero.pdf
Declaración de la renta 2023.pdf
Análisis de sangre.pdf
Sentencia de divorcio.pdf
Carta de despido.pdf
contraseñas.txt
Testamento de la abuela.pdf
Diagnóstico.pdf
Mi diario.docx
Passeport Léo.pdf
Carte d'identité recto.jpg
Bulletin de paie 2024-02.pdf
fiche_de_paie_mars.pdf
RIB.pdf
Relevé de compte avril.pdf
Avis d'imposition 2023.pdf
Ordonnance médicale.pdf
Arrêt maladie.pdf
Lettre de licenciement.pdf
Mots de passe.docx
Journal intime.docx
Reisepass Kopie.pdf
Personalausweis_vorne.jpg
Gehaltsabrechnung_2024_05.pdf
Lohnabrechnung Mai.pdf
Kontoauszug 03-2024.pdf
Steuererklärung 2022.pdf
Steuerbescheid.pdf
Arztbrief Dr. Kern.pdf
Krankmeldung.pdf
Kündigung Arbeitsvertrag.docx
Scheidungsvereinbarung.pdf
Passwörter.xlsx
Rentenbescheid.pdf
Tagebuch.docx
Liebesbrief.docx
Passaporte Inês.pdf
Recibo de vencimento maio.pdf
Extrato bancário.pdf
Imposto de renda 2024.pdf
Exame de sangue.pdf
Senhas.txt
Certidão de nascimento.pdf
Carta de demissão.docx
Hasła do banku.txt
Личный дневник.docx
Päiväkirja 2019.docx
Kişisel notlar.docx
الملفات الخاصة.zip
निजी तस्वीरें.zip
私人照片.zip
个人文件.zip
사적인 편지.docx
`;

/**
 * Many of these come close to a private name, so a check that looks for bare words or fragments
 * would fail on them. "Invoice 1040.pdf" has the number of "Form 1040 (2022).pdf", "Compass.svg"
 * holds "pass", and "Will Smith concert.jpg" begins with the word that matters in "My will.docx".
 * In German "Entscheidung" contains "scheidung" and "Ankündigung" contains "kündigung"; in
 * "三个人的旅行" the characters of "个人" meet by chance. One name stands on each line, and the text
 * begins and ends with a line break, so splitting it at line breaks gives an empty first and last
 * entry.
 */
export const HARMLESS_NAMES = `
Tennis court booking.pdf
Billing period May.xlsx
Pressure washer manual.pdf
Lease Marina Street 14.pdf
Invoice 2024-117.pdf
Invoice 1040.pdf
IMG_1040.HEIC
DSC_1099.JPG
Scan 0012.png
Screenshot 2024-05-02 at 10.40.png
Minutes 12 May.docx
Plum cake.docx
What to plant.xlsx
Letter to the school.docx
Regatta.mp4
Floor plan second floor.pdf
Washing machine manual.pdf
Quote for the roof.pdf
River bank at dusk.jpg
Will Smith concert.jpg
Tennis court opening times.pdf
Pin board ideas.png
Short ribs recipe.txt
Sussex and Essex walks.pdf
Mountain pass in June.jpg
Compass.svg
Secret Santa list.xlsx
Syntax formatting guide.pdf
World Heritage sites.pdf
Household budget 2024.xlsx
Bank holidays 2025.ics
Privacy policy.pdf
Boathouse drawings v3.pdf
Train timetable.pdf
Meeting notes Harbour & Holt.docx
Shopping list.txt
Guitar chords.pdf
Birthday cake.jpg
Book club reading list.docx
Quarterly report Q3.pptx
Paint colours kitchen.png
Wedding seating plan.xlsx
Bike route lakes.gpx
Old town map.pdf
Choir rehearsal.m4a
Hợp đồng thuê nhà.pdf
Hóa đơn điện tháng 4.pdf
Công thức phở bò.docx
Biên bản họp 12-5.docx
Ảnh Đà Lạt 2023.jpg
Danh sách khách mời.xlsx
Kế hoạch du lịch.docx
Bản vẽ mặt bằng.pdf
Thực đơn tuần này.docx
Bài hát thiếu nhi.mp3
Lịch tập bóng đá.xlsx
Báo giá sửa mái.pdf
Thơ Xuân Diệu.docx
Hướng dẫn máy giặt.pdf
Receta de tortilla.docx
Factura 1098.pdf
Contrato de alquiler.pdf
Informe diario de obra.xlsx
Lista de la compra.txt
Fotos de la playa.zip
Menú de Navidad.docx
Acta de la reunión.docx
Horario de trenes.pdf
Plano de la casa.pdf
Canciones para Lola.docx
Presupuesto del tejado.pdf
Ruta por los lagos.pdf
Manual de la lavadora.pdf
Recette de la tarte.docx
Facture plombier.pdf
Bail appartement.pdf
Compte rendu réunion.docx
Liste des courses.txt
Photos de la plage.zip
Plan de la maison.pdf
Devis toiture.pdf
Horaires des trains.pdf
Invités mariage.xlsx
Chansons.docx
Mode d'emploi lave-linge.pdf
Rezept Apfelkuchen.docx
Rechnung 2024-08.pdf
Mietvertrag.pdf
Protokoll Besprechung.docx
Entscheidung Farbe Küche.docx
Ankündigung Sommerfest.docx
Heizungssteuerung Anleitung.pdf
Einkaufsliste.txt
Grundriss Erdgeschoss.pdf
Fotos Ostsee.zip
Angebot Dachdecker.pdf
Wanderung Alpenpass.gpx
Fahrplan.pdf
Receita de bolo.docx
Fatura da água.pdf
Contrato de arrendamento.pdf
Ata da reunião.docx
Fotos da praia.zip
Lista de compras.txt
Orçamento do telhado.pdf
Planta da casa.pdf
قائمة الأشخاص.xlsx
Hesapsız yolculuk.docx
Plan remontu.pdf
個展のお知らせ.pdf
三个人的旅行.docx
역사적 건물.pdf
`;
