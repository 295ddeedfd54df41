const LINES_A_PAGE = 46;
const UNITS_A_LINE = 76;

/**
 * Lays plain lines on A4 pages. The Chinese face isn't embedded: readers of PDF files bring
 * one of their own for the name used here.
 */
export function writePdf(lines: string[]): string {
  const wrapped = lines.flatMap(wrap);
  const pages: string[][] = [];
  for (let first = 0; first < wrapped.length; first += LINES_A_PAGE) {
    pages.push(wrapped.slice(first, first + LINES_A_PAGE));
  }

  const pageNumbers = pages.map((_, index) => 5 + index * 2);
  const objects = [
    "<</Type/Catalog/Pages 2 0 R>>",
    `<</Type/Pages/Count ${pages.length}/Kids[${pageNumbers.map((n) => `${n} 0 R`).join(" ")}]>>`,
    "<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[4 0 R]>>",
    "<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>/DW 1000/W[1 95 500]>>",
    ...pages.flatMap((page, index) => {
      const text = page.map((line) => `<${hex(line)}>Tj T*`).join("\n");
      const stream = `BT /F1 11 Tf 16 TL 64 780 Td\n${text}\nET`;
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Resources<</Font<</F1 3 0 R>>>>/Contents ${6 + index * 2} 0 R>>`,
        `<</Length ${stream.length}>>stream\n${stream}\nendstream`,
      ];
    }),
  ];

  let file = "%PDF-1.4\n";
  const offsets = objects.map((object, index) => {
    const offset = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return String(offset).padStart(10, "0");
  });
  const table = offsets.map((offset) => `${offset} 00000 n \n`).join("");
  const size = objects.length + 1;
  return `${file}xref\n0 ${size}\n0000000000 65535 f \n${table}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`;
}

/** A Chinese character takes the room of two Latin ones. */
function wrap(line: string): string[] {
  const rows = [""];
  let units = 0;
  for (const character of line) {
    units += character > "ÿ" ? 2 : 1;
    if (units > UNITS_A_LINE) {
      rows.push("");
      units = 2;
    }
    rows[rows.length - 1] += character;
  }
  return rows;
}

function hex(line: string): string {
  return Buffer.from(line, "utf16le").swap16().toString("hex");
}
