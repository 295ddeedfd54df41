import { expect, test } from "vitest";
import { isRiskyCommandLine, withoutShell } from "./commandLine";

test.each([
  ["rm -rf build", true],
  ["cd build && rm -rf *", true],
  ["ls\nsudo reboot", true],
  ["npm test | tee log; (CI=1 rm log) &", true],
  ['echo "$(rm notes.txt)"', true],
  ["if [ -d dist ]; then rm -r dist; fi", true],
  ["cat > a.md <<'EOF'\nDon't\nEOF\nrm b.md\necho 'done'", true],
  ["find . -name '*.tmp' -exec rm {} +", true],
  ["git ls-files -o | xargs -n 1 rm", true],
  ["bash -lc 'cd build && rm $1' _ x", true],
  ["cat data.json | python3 -c 'print(1)'", true],
  ["echo 'open", true],
  ["cd src && npm run build && node dist/main.js | grep -e rm", false],
  ["git rm --cached a.md && echo 'rm -rf /' >> notes.md", false],
  ["cat > clean.sh <<'EOF'\nrm -rf build\nEOF", false],
  ["", false],
])("%j is risky: %s", (line, risky) => {
  expect(isRiskyCommandLine(line)).toBe(risky);
});

test.each([
  ["/usr/bin/bash -lc 'rm -rf d'", "rm -rf d"],
  [`/usr/bin/bash -lc "printf '%s' 'a b' > 'c d.txt'"`, "printf '%s' 'a b' > 'c d.txt'"],
  [`'C:\\Windows\\powershell.exe' -Command 'Get-Item "a b"'`, 'Get-Item "a b"'],
  ["bash -lc ls && rm x", "bash -lc ls && rm x"],
  ["bash build.sh", "bash build.sh"],
  ["bash -c 'rm $1' notes.md", "bash -c 'rm $1' notes.md"],
])("%s means %s", (command, meant) => {
  expect(withoutShell(command)).toBe(meant);
});
