/**
 * Serves modules to page tests. Served individually, as in development, a test file would request hundreds of them and
 * wait longer for these than for its tests. So they are bundled into a few chunks, in which `vi.mock` can still replace
 * each module. `vitest.config.ts` uses both parts: the one for the server and the one for the browser.
 */
import { dirname, resolve } from "node:path";
import { PlaywrightBrowserProvider, type PlaywrightProviderOptions, playwright } from "@vitest/browser-playwright";
import { type Browser, chromium } from "playwright";
import { type OutputChunk, rolldown } from "rolldown";
import type { DevEnvironment, Plugin, TransformResult } from "vite";
import type { BrowserModuleMocker, BrowserProviderOption, TestProject } from "vitest/node";

type Replacement = Parameters<BrowserModuleMocker["register"]>[1];

/** Modules in these folders are bundled. Packages are served individually, and shared by tests and chunks. */
const FOLDERS = ["desktop", "shared", "src", "tests"];
const IN_PIECES = new RegExp(`^/(${FOLDERS.join("|")})/`);

/** The base path of chunks. The session and the test file follow. */
const PLACE = "/test-pieces/";
const PIECE = new RegExp(`^${PLACE}([^/]+)/([^/]+)(/.*)$`);

/** Added by the test runner to the address of a replaced module to load the original */
const ORIGINAL = "_vitest_original";

/** The last pixel of a window, which frames don't cover unless a test makes them larger */
const BESIDE_FRAMES = [1279, 719] as const;

/** Runs first in the frame of a test file, and redirects all imports to its chunks. */
const USE_PIECES = `{
  const { searchParams } = new URL(location);
  const place = "${PLACE}" + searchParams.get("sessionId") + "/" + encodeURIComponent(searchParams.get("iframeId"));
  const imports = Object.fromEntries(${JSON.stringify(FOLDERS)}.map((name) => ["/" + name + "/", place + "/" + name + "/"]));
  const map = Object.assign(document.createElement("script"), { type: "importmap" });
  map.textContent = JSON.stringify({ imports });
  document.currentScript.after(map);
}`;

/** The frame of a test file */
class TestFrame {
  readonly session: string;
  readonly file: string;
  readonly #environment: DevEnvironment;
  readonly #replacements = new Map<string, Replacement>();
  #pieces: Promise<Map<string, string>> | undefined;

  constructor(session: string, file: string, environment: DevEnvironment) {
    this.session = session;
    this.file = file;
    this.#environment = environment;
  }

  replace(module: Replacement): void {
    if (this.#pieces)
      throw new Error(`${module.url} may already be in use: vi.mock has to replace modules before that.`);
    this.#replacements.set(module.url, module);
  }

  restore(url: string): void {
    this.#replacements.delete(url);
  }

  /** Returns the script at an address below the frame's base path. */
  async script(address: string): Promise<string> {
    const [path = "", query = ""] = address.split("?");
    const marks = query.split("&").filter((mark) => mark && mark !== "import");
    const replacement = this.#replacements.get(path);
    if (replacement?.type === "manual" && !marks.length) return scriptOf(replacement);
    // Created with the first request, because all replacements are known by then.
    this.#pieces ??= this.#makePieces();
    const name = [path, ...(marks.includes(ORIGINAL) ? [ORIGINAL] : marks)].join("?");
    const script = (await this.#pieces).get(name);
    return script ?? `throw new Error(${JSON.stringify(`${name} is in no piece: page tests name what they import.`)});`;
  }

  /** Bundles everything that the test file imports, directly or indirectly. */
  async #makePieces(): Promise<Map<string, string>> {
    const { moduleGraph } = this.#environment;
    const test = moduleGraph.getModuleById(this.file);
    const code = test?.transformResult?.code;
    if (!code)
      throw new Error(
        "Setup files of page tests can only import packages, because they run before the bundles are created.",
      );
    const originals = [...this.#replacements.values()].flatMap(({ type, url }) => (type === "manual" ? [url] : []));
    const imports = [...test.importedModules]
      .map(({ url }) => url)
      .filter((url) => IN_PIECES.test(url) && !originals.includes(url))
      // Chunks are run in this order.
      .sort((one, other) => code.indexOf(`"${one}"`) - code.indexOf(`"${other}"`));
    const entries = [...imports, ...originals.map((url) => `${url}?${ORIGINAL}`)];

    const bundle = await rolldown({
      input: Object.fromEntries(entries.map((entry) => [entry.slice(1), entry])),
      preserveEntrySignatures: "strict",
      makeAbsoluteExternalsRelative: false,
      treeshake: false,
      logLevel: "silent",
      // Don't merge chunks that not every importer needs, because an original must never wait for its replacement.
      experimental: { chunkOptimization: false },
      plugins: [
        {
          name: "served-modules",
          resolveId: (id, importer) => ({
            id,
            external: importer !== undefined && (!IN_PIECES.test(id) || originals.includes(id)),
          }),
          load: (id) => this.#load(id),
        },
      ],
    });
    const { output } = await bundle.generate({
      comments: false,
      sourcemap: "hidden",
      sourcemapExcludeSources: true,
      sourcemapPathTransform: (source, map) => resolve(dirname(map), source),
      sanitizeFileName: false,
      entryFileNames: "[name]",
      chunkFileNames: "[name]-[hash].js",
    });
    await bundle.close();

    const pieces = output.filter((piece): piece is OutputChunk => piece.type === "chunk");
    for (const { fileName, map } of pieces) {
      // The test runner looks here for the source lines of errors.
      const address = `${PLACE}${this.session}/${encodeURIComponent(this.file)}/${fileName}`;
      const module = await moduleGraph.ensureEntryFromUrl(address);
      moduleGraph.updateModuleTransformResult(module, { code: "", map } as TransformResult);
    }
    return new Map(pieces.map(({ code, fileName }) => [`/${fileName}`, code]));
  }

  async #load(id: string) {
    const replacement = this.#replacements.get(id);
    const url =
      replacement?.type === "redirect" ? new URL(replacement.redirect).pathname : id.replace(`?${ORIGINAL}`, "");
    const isMocked = replacement && replacement.type !== "redirect";
    const result = await this.#environment.transformRequest(isMocked ? `${url}?mock=${replacement.type}` : url);
    if (!result) throw new Error(`${url} can't be loaded.`);
    return {
      // A chunk has another address than its modules.
      code: result.code.replaceAll("import.meta.url", `(location.origin + "${url}")`),
      map: lines(result, this.#environment.config.root + url),
      moduleType: "js" as const,
    };
  }
}

/** Source maps without the source texts, which most test files don't need */
const maps = new WeakMap<TransformResult, string>();

function lines(result: TransformResult, file: string): string | null {
  const { map } = result;
  if (!map || !("version" in map)) return null;
  let text = maps.get(result);
  if (!text) {
    text = JSON.stringify({ version: 3, names: map.names, mappings: map.mappings, sources: [file] });
    maps.set(result, text);
  }
  return text;
}

/** Returns a module that exports the result of a `vi.mock` factory, which runs in the frame now. */
async function scriptOf(replacement: Extract<Replacement, { type: "manual" }>): Promise<string> {
  const names = Object.keys(await replacement.resolve());
  return [
    `const made = __vitest_mocker__.getFactoryModule(${JSON.stringify(replacement.url)});`,
    ...names.map((name, index) => `const _${index} = made["${name}"]; export { _${index} as "${name}" };`),
  ].join("\n");
}

/** The current frame of each session, which runs one test file after the other */
const frames = new Map<string, TestFrame>();
let browsers: PageBrowsers | undefined;

/** Starts a test file without replacements, and moves the mouse away from where the previous file has left it. */
async function begin(frame: TestFrame): Promise<void> {
  frames.set(frame.session, frame);
  await browsers?.pages.get(frame.session)?.mouse.move(...BESIDE_FRAMES);
}

/** Serves the chunks. */
export function pageModules(): Plugin {
  return {
    name: "page-modules",
    enforce: "pre",
    transformIndexHtml: () => [{ tag: "script", injectTo: "head-prepend", children: USE_PIECES }],
    /**
     * `vi.mock` finds the path of the test file in a stack trace, where spaces and letters such as "é" are encoded, and
     * couldn't resolve relative imports.
     */
    resolveId(id, importer = "", options) {
      const { root } = this.environment.config;
      const encodedRoot = encodeURI(root);
      const start = importer.lastIndexOf(encodedRoot);
      if (encodedRoot === root || start < 0) return null;
      return this.resolve(id, root + importer.slice(start + encodedRoot.length), options);
    },
    transform: {
      order: "post",
      filter: { id: /node_modules/ },
      // Remove the source maps of the test runner, because every frame would load them, and they are three times as
      // large as the code.
      handler: (code) => ({ code, map: { mappings: "" } }),
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const { pathname, search, searchParams } = new URL(request.url ?? "", "http://localhost");
        const [session, file] = [searchParams.get("sessionId"), searchParams.get("iframeId")];
        if (session && file) {
          begin(new TestFrame(session, file, server.environments.client)).then(() => next(), next);
          return;
        }

        const [, owner = "", test = "", address = ""] = PIECE.exec(pathname) ?? [];
        const frame = frames.get(owner);
        // The frame of a previous file may still send requests while it is being closed.
        if (frame && frame.file === decodeURIComponent(test)) {
          response.setHeader("Content-Type", "text/javascript").setHeader("Cache-Control", "no-store");
          // Don't use the server's own error page, because it would cover all other frames too.
          const explain = (error: unknown) => `throw new Error(${JSON.stringify(String(error))});`;
          frame
            .script(address + search)
            .catch(explain)
            .then((text) => response.end(text));
          return;
        }

        // The test runner itself doesn't change between files.
        if (/node_modules|__vitest_browser__|@vite\//.test(pathname)) {
          const { setHeader } = response;
          response.setHeader = (name, value) =>
            setHeader.call(response, name, name === "Cache-Control" ? "max-age=86400, immutable" : value);
        }
        next();
      });
    },
  };
}

/** Starts a Chromium process for each session of page tests, because all windows of a browser share its clipboard. */
class PageBrowsers extends PlaywrightBrowserProvider {
  readonly #options: PlaywrightProviderOptions;
  readonly #browsers: Browser[] = [];

  constructor(project: TestProject, options: PlaywrightProviderOptions) {
    super(project, options);
    this.#options = options;
    // Requests don't have to be intercepted, because modules are replaced in the chunks, which are discarded with their
    // frame.
    this.mocker = {
      register: async (session, module) => frames.get(session)?.replace(module),
      delete: async (session, url) => frames.get(session)?.restore(url),
      clear: async () => {},
    };
  }

  override async openPage(...args: Parameters<PlaywrightBrowserProvider["openPage"]>): Promise<void> {
    const [session] = args;
    if (!this.contexts.has(session)) {
      const browser = await chromium.launch(this.#options.launchOptions);
      this.#browsers.push(browser);
      this.contexts.set(session, await browser.newContext());
    }
    await super.openPage(...args);
  }

  override async close(): Promise<void> {
    await super.close();
    await Promise.all(this.#browsers.map((browser) => browser.close()));
  }
}

/** Replaces `playwright` as the browser provider. */
export function pageBrowsers(options: PlaywrightProviderOptions): BrowserProviderOption<PlaywrightProviderOptions> {
  return {
    ...playwright(options),
    providerFactory(project) {
      browsers = new PageBrowsers(project, options);
      return browsers;
    },
  };
}
