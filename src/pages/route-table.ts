/** The screens of the manager document, with their paths and files. The first match wins. */
import type { Route } from "../core/routing/index.ts";

/** A screen whose markup, styles, script and action all have the same name */
function screen(name: string, folder = name): Omit<Route, "path"> {
  return { controller: folder, html: name, css: name, js: name, action: name };
}

export const routeTable: readonly Route[] = [
  // Completes a sign-in of the desktop application that was started in the browser.
  { path: /^\/browser-login(?:[/?]|$)/, ...screen("accounts") },
  { path: /^\/sign-in-options(?:[/?]|$)/, ...screen("accounts") },
  { path: /^\/email-login(?:[/?]|$)/, ...screen("emailLogin") },
  // Signing in with a code or link from another device
  { path: /^\/qr-scan(?:[/?]|$)/, ...screen("qrScan") },
  { path: /^\/(?:qr-login|login-link)(?:[/?]|$)/, ...screen("qrLogin") },
  { path: /^\/save\/./, controller: "save", js: "save", action: "save" },
  { path: /^(?:\/accounts|\/?$)/, ...screen("accounts") },
  { path: /^\/notify\/[0-9a-f]+(?:[/?]|$)/, ...screen("notify") },
  {
    path: /^\/forgot/,
    ...screen("forgot"),
    routes: [{ path: /\/recover\/[0-9a-z]/, ...screen("recover", "forgot"), css: "forgot" }],
  },
  { path: /^\/logout/, controller: "logout", js: "logout", action: "logout" },
  // A public collection, or its card
  {
    path: /^\/w\/[0-9a-z]/,
    ...screen("index"),
    deferLanguage: true,
    routes: [{ path: /splash=1/, ...screen("splash", "w") }],
  },
  // An account, by its hash
  { path: /^\/(?:[0-9a-z]{30})?\/?$/, ...screen("index"), deferLanguage: true },
  { path: /^\/error\/app404/, ...screen("app404", "error"), css: "error" },
  { path: /^\/error\/collection404/, controller: "error", html: "collection404", css: "error" },
  { path: /./, ...screen("error404", "error"), css: "error" },
];
