// What lies on a family's computer that is a small firm's, too: where it lies, the day on which it was last changed, and what
// it says.
export const EVERYDAY_FILES = `
Offers/Offer Miller v1.docx | 2026-09-02 | Offer 2026-041 for Miller Bakery. Total: 4,200.00 EUR
Offers/Offer Miller v2.docx | 2026-09-02 | Offer 2026-041 for Miller Bakery, revised. Total: 4,900.00 EUR
Offers/Offer Miller v10.docx | 2026-09-02 | Offer 2026-041 for Miller Bakery, revised again. Total: 4,650.00 EUR
Invoices/Invoice 101 Miller Bakery.pdf | 2026-09-28 | Invoice 101. Miller Bakery. Total: 2,325.00 EUR. Unpaid
Invoices/Invoice 102 Nolan Dental.pdf | 2026-10-05 | Invoice 102. Nolan Dental. Date: October 5, 2026. Total: 1,850.00 EUR. Paid in full
Invoices/Invoice 103 Riverside Hotel.pdf | 2026-10-12 | Invoice 103. Riverside Hotel. Date: October 12, 2026. Total: 640.00 EUR. Not paid yet
France/Facture plombier.pdf | 2026-10-06 | Facture. Plombier Leroux. Total : 145,00 €. Impayée
France/Facture peintre.pdf | 2026-07-21 | Facture. Peintre Morel. Total : 980,00 €. Payée
Receipts/Receipt bicycle shop.pdf | 2026-05-16 | Receipt. Bicycle shop. Total: 74.90 EUR
Receipts/Receipt office chair.pdf | 2026-09-03 | Receipt. Office chair. Total: 249.00 EUR
Meetings/Protokoll 05.10.2026.docx | 2026-10-12 | Protokoll der Besprechung. Anwesend: Anna, Daniel
Meetings/Protokoll 12.10.2026.docx | 2026-10-12 | Protokoll der Besprechung. Anwesend: Anna, Ben
Taxes 2025/Tax return 2025.pdf | 2026-05-28 | Tax return 2025
Taxes 2025/Tax assessment from 2024.pdf | 2025-09-12 | Tax assessment for 2024. Refund: 412.00 EUR
Taxes 2025/Commute.txt | 2026-03-14 | 212 days, 18 km each way
Taxes 2024/Tax return 2024.pdf | 2025-05-20 | Tax return 2024
Team/Timesheet September 2026.xlsx | 2026-10-01 | Name Hours Anna 160
Team/Letter from Nora.docx | 2026-06-20 | Dear Anna, thank you for the menu cards. Nora Blake
Team/CV Daniel Roth.pdf | 2025-02-11 | Curriculum vitae. Daniel Roth made menus and catalogues
Preisliste 2026.xlsx | 2026-01-08 | Logo 600, Flyer 180
Price list.pdf | 2026-01-09 | Price list. Logo 600 EUR, flyer 180 EUR
Letters/Brief an Vermieter.docx | 2026-10-13 | Sehr geehrter Herr Lorenz, im Bad tropft der Wasserhahn
Customers/Briefing Riverside.docx | 2026-05-28 | They want calm colours
Marketing/Newsletter October.docx | 2026-10-06 | Hello from the harbour
Marketing/Photo consent form.docx | 2026-05-11 | You may show pictures of me
Marketing/Poster Craft fair.pdf | 2026-09-25 | Craft fair, hall 3
Marketing/About us.docx | 2026-04-14 | A small office by the water
Party/Song list.txt | 2026-09-19 | Dancing Queen, Bella Ciao
Party/Film script.docx | 2026-09-17 | Scene 1, at the harbour
Party/Guest list.xlsx | 2026-09-18 | Nora, Tom, Inge
Customers/contacts.csv | 2026-03-03 | name,phone
Customers/Contacts.xlsx | 2026-09-30 | name phone
Logos/Logo.svg | 2025-02-01 |
Logos/Logo.png | 2026-09-01 |
Music/Band practice.mp3 | 2026-10-03 |
Music/Podcast episode 1.mp3 | 2026-09-24 |
Photos/Christmas party/IMG_1.jpg | 2025-12-13 |
Photos/Christmas party/IMG_2.jpg | 2025-12-13 |
Photos/IMG_3.jpg | 2026-10-10 |
Photos/IMG_4.jpg | 2026-10-13 |
Photos of May/IMG_5.jpg | 2024-05-02 |
Photos of May/IMG_6.jpg | 2024-06-01 |
Photos of May/List of places.txt | 2024-07-01 | Sylt, Amrum
Signed contracts/Phone.pdf | 2024-02-02 | Contract for a phone. Signed on 2 February 2024
Signed contracts/Gym.pdf | 2024-03-02 | Gym membership. Not signed yet
Photos/cat.gif | 2026-05-05 |
Pictures/Screenshot 2026-10-07.png | 2026-10-07 |
Desktop/Bildschirmfoto 2026-10-12.png | 2026-10-12 |
`
  .trim()
  .split('\n')
  .map((line) => {
    // A line is a path, a day and a text, as in "Logos/Logo.svg | 2025-02-01 |", which gives an
    // empty text. The second bar is needed even where a file says nothing, since without it the
    // text would be undefined and not empty. No part may have a bar of its own: whatever came
    // after a third one would be dropped without notice. Spaces around the parts don't count. The
    // trim above takes off only the outer line breaks, so a blank line between two files would
    // become an entry with an empty path.
    const [path, day, text] = line.split('|').map((part) => part.trim());
    // The exclamation marks check nothing when this runs, so a malformed line goes through as it
    // is. The day has to be written as year, month and day with two digits each, because the test
    // appends a time of day to it and parses the result. An empty text stands for a file from
    // which nothing was read, as with the pictures and the music. In the other texts, a full stop
    // followed by a space becomes a line break in the test, so "Invoice 101. Miller Bakery" is two
    // lines, while the one in "2,325.00" stays.
    return { path: path!, day: day!, text: text! };
  });
