/**
 * The client's own version with its revision as the fourth group: 0.3.12-r.2, as packages write
 * it, becomes 0.3.12.2.
 */
export function desktopPackageVersionToFourPart(version: string): string {
  const [, release, revision = "0"] =
    /^(\d+\.\d+\.\d+)(?:(?:-r)?\.(\d+))?$/.exec(version.trim()) ?? [];
  if (!release) throw new Error(`unrecognized desktop package version: ${version}`);
  return `${release}.${revision}`;
}

/** The version that users see: the service's, followed by the client's revision. */
export function serverVersionWithDesktopRevision(server: string, packageVersion: string): string {
  const version = server.trim();
  if (!/^\d+\.\d+\.\d+$/.test(version)) {
    throw new Error(`expected three-part server version, got: ${server}`);
  }
  const revision = desktopPackageVersionToFourPart(packageVersion).split(".").at(-1);
  return `${version}.${revision}`;
}
