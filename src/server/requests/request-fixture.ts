/** For tests of pages: the services that requests need, as mocks. */
import { vi } from "vitest";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { installRequestServices } from "./request-services.ts";

export const services = {
  absoluteUrlForPath: () => `${serverAddress}/accounts`,
  lang: (marker: string) => marker.replace(/^\[\[(.*) =\w+\]\]$/, "$1"),
  hard_message: vi.fn(),
  showHardMessage: vi.fn(),
  markErrorHandled: vi.fn(),
  reportClientError: vi.fn(async () => true),
  prepareBookmarkRequest: vi.fn(),
};

/** Starts a test with new services, a version and a silent console. */
export function installTestServices(): void {
  vi.clearAllMocks();
  vi.stubGlobal("__APP_VERSION__", "0.0.0-test");
  vi.spyOn(console, "error").mockImplementation(() => {});
  installRequestServices(services);
}
