/** Hands the user bytes that came from the service, or that the page has made, as a file. */
export function triggerBlobDownload(bytes: Blob, fileName: string) {
  // A gateway that wants a sign-in answers with its page in place of any file. What it has to say is
  // markup, by which `formatApiError` knows to leave it out.
  if (bytes.type.startsWith("text/html") && !/\.x?html?$/i.test(fileName)) {
    throw new Error("HTTP 502: <html>");
  }
  const link = document.createElement("a");
  link.href = URL.createObjectURL(bytes);
  link.download = fileName;
  link.click();
  // The host reads the address only after this click has been handled.
  setTimeout(() => URL.revokeObjectURL(link.href), 1000);
}
