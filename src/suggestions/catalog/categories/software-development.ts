/** Software development. `category-lines.ts` describes the format. */
export const softwareDevelopment = `
software-development: Software Development
  Programming, Software Engineering, Coding
  stack overflow, hacker news, clean code, jetbrains
  stackoverflow.com, dev.to, developpez.com
  programming languages, developer tools, software architecture, version control, software testing and qa, web applications, refactoring, design patterns
backend-development: Backend Development
  Server-Side Development, Backend Engineering
  django, spring boot, express js, nestjs, laravel backend, fastapi, rails api
  nestjs.com, fastapi.tiangolo.com
  api integrations, databases, microservices, software architecture, frontend development, caching layer, server architecture, message queue, authentication flow, background jobs, rest endpoints, request handling
frontend-development: Frontend Development
  Frontend Engineering, Web Frontend, CSS and HTML
  reactjs, vuejs, tailwind css, svelte, angular, mdn web docs
  react.dev, vuejs.org, tailwindcss.com, developer.mozilla.org, css-tricks.com
  javascript and typescript, web design, web performance, web accessibility, backend development, component library, responsive layout, css grid
mobile-app-development: Mobile App Development
  App Development, Mobile Apps, Cross-Platform Apps
  flutter, react native, expo framework, ionic framework
  flutter.dev, reactnative.dev, expo.dev
  swift and ios, android development, app stores, ui design, low-code and no-code, push notifications, app release, offline sync
api-integrations: API Integrations
  APIs, Web Services, API Development
  postman, graphql, openapi, webhook
  postman.com, swagger.io, graphql.org, rapidapi.com
  backend development, automation, microservices, developer tools, technical documentation, rest api, api keys, rate limits
software-architecture: Software Architecture
  System Design, Software Design Patterns, Domain-Driven Design
  event sourcing, hexagonal architecture, martin fowler, c4 model
  martinfowler.com, c4model.com, refactoring.guru
  software development, microservices, distributed systems, backend development, diagramming and flowcharts, architecture decision records, modular monolith, coupling and cohesion
programming-languages: Programming Languages
  Coding Languages, Language Design, Golang
  tiobe index, elixir lang, haskell, zig lang
  go.dev, elixir-lang.org, ziglang.org, rosettacode.org
  python, javascript and typescript, rust, c and c++, functional programming, compiler design, syntax comparison, type system
python: Python
  Python Programming, Python Scripts, Python Libraries
  pypi, numpy, pandas dataframe, jupyter notebook
  python.org, pypi.org, realpython.com, anaconda.com
  data science, machine learning, programming languages, automation, web scraping, virtual environment, list comprehension, package installer
javascript-typescript: JavaScript and TypeScript
  JavaScript, TypeScript, Node.js
  npm package, nodejs, deno, ecmascript, nextjs, vitejs
  nodejs.org, typescriptlang.org, npmjs.com, javascript.info
  frontend development, web standards, programming languages, backend development, dependency management, async functions, event loop, browser scripting
java-kotlin: Java and Kotlin
  Java Programming, Kotlin, JVM Languages
  openjdk, maven central, intellij idea, gradle
  kotlinlang.org, baeldung.com, openjdk.org, dev.java
  android development, backend development, programming languages, software architecture, coroutines, garbage collection, jar files, java streams
c-cpp: C and C++
  Cpp, Cpp Programming
  cppreference, cmake, clang, boost libraries
  cppreference.com, isocpp.org, cplusplus.com, godbolt.org
  embedded systems, rust, memory optimization, compiler design, game engines, pointers, header files, template metaprogramming
rust: Rust
  Rust Programming, Rust Language, Rustlang
  cargo crates, tokio runtime, borrow checker, rustacean
  rust-lang.org, crates.io, docs.rs
  c and c++, webassembly, programming languages, embedded systems, command line, ownership and borrowing, cargo packages, memory safety
php: PHP
  PHP Programming, PHP Frameworks, PHP Scripts
  laravel, symfony, composer packages, phpunit
  php.net, laravel.com, symfony.com, packagist.org
  backend development, website builders and cms, databases, web hosting, programming languages, server-side scripting, blade templates
ruby: Ruby
  Ruby Programming, Ruby on Rails, Rails Framework
  rubygems, sinatra framework, ruby gems, rspec
  ruby-lang.org, rubyonrails.org, rubygems.org
  backend development, programming languages, open source, software testing and qa, databases, active record, metaprogramming
swift-ios: Swift and iOS
  iOS Development, SwiftUI, iPhone App Development
  xcode, swift package manager, testflight, uikit
  developer.apple.com, swift.org, hackingwithswift.com
  mobile app development, android development, app stores, macos, ui design, interface builder, app review, core data
android-development: Android Development
  Android Apps, Android Programming, Jetpack Compose
  android studio, android sdk, google play console
  developer.android.com, source.android.com
  java and kotlin, mobile app development, swift and ios, app stores, mobile security, activity lifecycle, apk files, material components
functional-programming: Functional Programming
  Functional Languages, Lambda Calculus, Pure Functions
  haskell tutorial, clojure, scala lang, ocaml
  haskell.org, clojure.org, scala-lang.org, ocaml.org
  programming languages, algorithms, software development, mathematics, compiler design, immutability, higher-order functions, monads
algorithms: Algorithms
  Data Structures, Coding Challenges, Competitive Programming
  leetcode, codeforces, hackerrank, project euler
  leetcode.com, codeforces.com, hackerrank.com, projecteuler.net
  learn to code, job interviews, mathematics, functional programming, software development, sorting, graph traversal, dynamic programming
databases: Databases
  Database Systems, Relational Databases, NoSQL
  postgresql, mysql, mongodb, redis, sqlite, supabase
  postgresql.org, mysql.com, mongodb.com, redis.io, sqlite.org
  sql, backend development, data warehousing, data engineering, database schema, indexing, transactions, replication
sql: SQL
  SQL Queries, SQL Tutorials, Structured Query Language
  tsql, plsql, dbeaver, sqlzoo
  sqlzoo.net, dbeaver.io, use-the-index-luke.com
  databases, data analytics, data engineering, business intelligence, spreadsheets, joins, window functions, stored procedures
developer-tools: Developer Tools
  Dev Tools, Coding Tools, Programming Tools
  regex tester, json formatter, browser devtools, docker desktop
  regex101.com, codepen.io, jsonlint.com, devdocs.io
  code editors, version control, command line, api integrations, software development, debugger, linter, code formatter
code-editors: Code Editors
  IDEs, Text Editors, Code Editor Themes
  vscode, neovim, visual studio code, sublime text, emacs, intellij
  code.visualstudio.com, neovim.io, jetbrains.com, sublimetext.com
  developer tools, ai coding assistants, command line, software development, syntax highlighting, editor plugins, key bindings, language server
version-control: Version Control
  Source Control, Git, Git Repositories
  github, gitlab, bitbucket, git rebase
  git-scm.com, gitlab.com, bitbucket.org, gitea.com
  code review, open source, continuous integration, developer tools, monorepos, branches, merge conflicts, commit messages
code-review: Code Review
  Pull Request Reviews, Peer Code Review, Code Quality
  gerrit, sonarqube, codacy, code climate
  gerritcodereview.com, sonarsource.com, codacy.com
  version control, software testing and qa, software development, team collaboration, static analysis, review comments, coding standards, technical debt
software-testing-qa: Software Testing and QA
  Software Testing, Quality Assurance, Test Automation
  selenium webdriver, playwright test, cypress testing, junit
  selenium.dev, playwright.dev, cypress.io, ministryoftesting.com
  continuous integration, performance testing, code review, software development, test-driven development, unit tests, bug reports, regression tests
continuous-integration: Continuous Integration
  CI/CD, Build Pipelines, Continuous Delivery
  jenkins, github actions, circleci, gitlab ci
  jenkins.io, circleci.com, buildkite.com
  devops, version control, software testing and qa, containers and kubernetes, monorepos, build server, deployment pipeline, release automation
technical-documentation: Technical Documentation
  Technical Writing, Docs as Code, API Documentation
  readthedocs, docusaurus, gitbook, mkdocs
  readthedocs.org, docusaurus.io, gitbook.com, writethedocs.org
  software development, knowledge management, api integrations, open source, documents and word processing, user manuals, changelog, style guide
open-source: Open Source
  Open Source Software, Free Software, Open Source Projects
  apache foundation, free software foundation, sourceforge, codeberg
  opensource.org, sourceforge.net, codeberg.org, fsf.org, framasoft.org
  software licensing, version control, linux, self-hosting, software development, community maintainers, contribution guidelines, public repositories
software-licensing: Software Licensing
  Software Licenses, Open Source Licenses, License Compliance
  license comparison, apache license, gnu gpl, creative commons license
  choosealicense.com, spdx.org, creativecommons.org
  open source, intellectual property, contracts, dependency management, copyleft, license keys, end user agreement, permissive license
learn-to-code: Learn to Code
  Coding for Beginners, Programming Tutorials, Coding Bootcamps
  freecodecamp, codecademy, w3schools, scratch programming
  freecodecamp.org, codecademy.com, w3schools.com, scratch.mit.edu, openclassrooms.com
  programming languages, online courses, software development, algorithms, career change, coding exercises, first program, coding for kids
low-code-no-code: Low-Code and No-Code
  No-Code Tools, Low-Code Platforms, App Builders
  bubble no code, airtable, glide apps, retool
  bubble.io, airtable.com, glideapps.com, retool.com
  automation, website builders and cms, online forms, mobile app development, databases, visual builder, citizen developer, internal tools
game-development: Game Development
  Game Dev, Indie Game Development, Making Games
  gamedev, itch io devlog, game jam, ludum dare
  gamedeveloper.com, ldjam.com, gamedev.net
  game engines, indie games, graphics programming, pixel art, 3d modeling, level design, game mechanics, gameplay loop
game-engines: Game Engines
  Unity 3D, Unreal Engine, Godot Engine
  unity engine, unreal blueprints, godot tutorial, gamemaker studio
  unity.com, unrealengine.com, godotengine.org, gamemaker.io
  game development, graphics programming, 3d modeling, c and c++, virtual reality, physics engine, scene editor, game scripting
graphics-programming: Graphics Programming
  Computer Graphics, Shaders, Real-Time Rendering
  opengl, vulkan api, shadertoy, threejs
  shadertoy.com, threejs.org, khronos.org, learnopengl.com
  game engines, graphics cards, 3d modeling, game development, mathematics, ray tracing, fragment shader, rasterization
embedded-systems: Embedded Systems
  Embedded Software, Microcontrollers, Firmware
  arduino, esp32, stm32, platformio
  arduino.cc, espressif.com, platformio.org, mikrocontroller.net
  electronics, raspberry pi, c and c++, smart home and iot, robotics, device drivers, serial interface, real-time operation
`;
