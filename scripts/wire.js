import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';

const SCALARS = {
  string: 'string',
  bool: 'boolean',
  bytes: 'Uint8Array',
  int64: 'string',
  uint64: 'string',
  sint64: 'string',
  fixed64: 'string',
  sfixed64: 'string',
};

/**
 * Generates the codec and its types of every schema once any of them has changed, since one may use another. Dates don't
 * tell that: what a site puts in a schema's place may be older.
 */
export async function generateWire(folder = 'src/services/wire') {
  const source = `${folder}/proto`;
  const target = `${folder}/generated`;
  const stamp = `${target}/schemas.sha256`;
  const schemas = readdirSync(source);
  const readState = () => {
    const inputs = [import.meta.filename, 'package-lock.json', ...schemas.map((file) => `${source}/${file}`)];
    const hash = createHash('sha256').update(schemas.join());
    for (const file of inputs) hash.update(readFileSync(file));
    return hash.digest('hex');
  };
  const isCurrent = (state) => existsSync(stamp) && readFileSync(stamp, 'utf8') === state;
  const state = readState();
  if (isCurrent(state)) return;
  const { default: pbjs } = await import('protobufjs-cli/pbjs.js');
  const { default: protobuf } = await import('protobufjs');
  // An empty stamp is written first: what a build leaves half done isn't current.
  const files = new Map([[basename(stamp), '']]);
  for (const file of schemas) {
    for (const [name, text] of await generate(`${source}/${file}`, pbjs, protobuf)) files.set(name, text);
  }
  // Meanwhile, a site may have exchanged a schema, or another build may have done all this and be using the files.
  if (readState() !== state) return generateWire(folder);
  if (isCurrent(state)) return;
  mkdirSync(target, { recursive: true });
  for (const [name, text] of files) writeFileSync(`${target}/${name}`, text);
  for (const name of readdirSync(target)) if (!files.has(name)) rmSync(`${target}/${name}`, { force: true });
  writeFileSync(stamp, state);
}

/**
 * Gives the codec of a schema and its types, each by the name of its file. The generator puts all types of a schema into
 * one tree, of which a bundle couldn't leave anything out:
 *
 *     export const kyv = $root.kyv = (() => { … kyv.Capsule = (function() { … })(); … return kyv; })();
 *
 * Here each type is cut out of the tree, and becomes a constant that is exported as a `MessageType`:
 *
 *     const $kyv$Capsule = (function() { … })();
 *     export const Capsule = messageType($kyv$Capsule);
 */
async function generate(source, pbjs, protobuf) {
  const name = basename(source, '.proto');
  const code = await new Promise((resolve, reject) =>
    pbjs.main(
      ['-t', 'static-module', '-w', 'es6', '--es6', '--keep-case', '--root', name].concat(
        '--no-comments',
        '--no-create',
        '--no-convert',
        '--no-delimited',
        '--no-service',
        '--no-typeurl',
        '--no-verify',
        source,
      ),
      (error, output) => (error ? reject(error) : resolve(output)),
    ),
  );
  const root = await new protobuf.Root().load(source, { keepCase: true });
  root.resolveAll();
  const items = [root];
  for (const item of items) items.push(...(item.nestedArray ?? []));
  const all = items.filter((item) => item instanceof protobuf.Type || item instanceof protobuf.Enum);
  // Messages may have inner types of one name, of which only the first and outermost is exported.
  const exported = all.filter((item) => item === all.find(({ name }) => name === item.name));
  const messages = exported.filter((item) => item instanceof protobuf.Type);
  const enums = exported.filter((item) => item instanceof protobuf.Enum);

  const declarations = all
    .filter((item) => !(item.parent instanceof protobuf.Type))
    .map(({ name, parent, fullName }) => {
      const [, , type] = code.match(
        new RegExp(`^( *)${parent.name}\\.${name} = (\\(function\\(\\) \\{$[^]*?^\\1\\}\\)\\(\\);)`, 'm'),
      );
      return `const $root${fullName} = /*#__PURE__*/ ${type}`;
    });
  const exports = [
    ...enums.map(({ name, fullName }) => `export const ${name} = $root${fullName};`),
    ...messages.map(
      ({ name, fullName }) => `export const ${name} = /*#__PURE__*/ messageType($root${fullName});`,
    ),
  ];
  const alternatives = new Set(
    all.flatMap(({ name, fieldsArray = [] }) =>
      fieldsArray.filter(({ partOf }) => partOf).map((field) => `${name}.${field.name}`),
    ),
  );
  const header = code.slice(0, code.indexOf('const $root'));
  const codec = [`import { messageType } from '../MessageType.ts';`, header, ...declarations, ...exports, '']
    .join('\n')
    // A package is written in lower case, a type with a capital.
    .replace(/\$root((?:\.[a-z]\w*)*\.[A-Z]\w*)/g, (_, path) => path.replaceAll('.', '$'))
    // Of a group of alternatives, only the member that was sent is there.
    .replace(/^ +(\w+)\.prototype\.(\w+) = null;\n/gm, (line, message, field) =>
      alternatives.has(`${message}.${field}`) ? '' : line,
    )
    // Empty bytes stay off the wire; what has no length at all is for the writer to refuse.
    .replace(/(hasOwnProperty.* message\.\w+\.length)\)$/gm, '$1 !== 0)')
    // A 64-bit integer is a text, as everywhere: "0" stays off the wire, and an absent one reads so.
    .replace(/typeof (message\.\w+) === "object" \? [^:]*: \1 !== 0/g, '$1 != 0')
    .replace(/\$util\.Long \? \$util\.Long\.fromBits\(0,0,\w+\) : 0;/g, "'0';");

  const types = [
    `import type { MessageType } from '../MessageType.ts';`,
    ...enums.map((item) => {
      const members = Object.entries(item.values).map(([member, value]) => `readonly ${member}: ${value};`);
      return `export const ${item.name}: { ${members.join(' ')} };\nexport type ${item.name} = number;`;
    }),
    ...messages.map((item) => {
      const fields = item.fieldsArray.map((field) => `  ${fieldType(field, protobuf)};`);
      return `export interface ${item.name} {\n${fields.join('\n')}\n}\nexport const ${item.name}: MessageType<${item.name}>;`;
    }),
  ];
  return [
    [`${name}.js`, codec],
    [`${name}.d.ts`, `${types.join('\n')}\n`],
  ];
}

function fieldType(field, protobuf) {
  const message = field.resolvedType instanceof protobuf.Type;
  const single = message
    ? field.resolvedType.name
    : field.resolvedType
      ? 'number'
      : (SCALARS[field.type] ?? 'number');
  if (field.map) return `${field.name}: Record<string, ${single}>`;
  if (field.repeated) return `${field.name}: ${single}[]`;
  // Of a group of alternatives, only the member that was sent is there.
  if (field.partOf) return `${field.name}?: ${single}`;
  return `${field.name}: ${single}${message ? ' | null' : ''}`;
}
