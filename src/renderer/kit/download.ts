/** Hands the user bytes that the page holds, as a file. */
export function triggerBlobDownload(bytes: Blob, fileName: string) {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(bytes);
  link.download = fileName;
  link.click();
  // The host reads the address only after this click has been handled.
  setTimeout(() => URL.revokeObjectURL(link.href), 1000);
}
