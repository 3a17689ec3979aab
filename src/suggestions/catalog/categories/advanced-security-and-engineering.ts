/** Advanced security and engineering. `category-lines.ts` describes the format. */
export const advancedSecurityAndEngineering = `
web-performance: Web Performance
  Website Speed, Page Speed, Core Web Vitals
  pagespeed insights, gtmetrix, webpagetest, lighthouse audit
  pagespeed.web.dev, gtmetrix.com, webpagetest.org, web.dev
  frontend development, performance testing, search engine optimization, web hosting, web standards, page load, image compression, browser cache
web-accessibility: Web Accessibility
  Accessibility, Accessible Websites, A11y
  wcag, screen reader, aria roles, contrast checker
  webaim.org, a11yproject.com, deque.com, bik-fuer-alle.de
  web standards, frontend development, ux design, disability, web design, keyboard focus, alt text, easy language
web-standards: Web Standards
  Web Specifications, Browser Compatibility, W3C
  can i use, whatwg, html living standard, ietf
  w3.org, caniuse.com, whatwg.org, rfc-editor.org
  web browsers, frontend development, web accessibility, webassembly, javascript and typescript, http headers, markup validation, interoperability
threat-intelligence: Threat Intelligence
  Cyber Threat Intelligence, Threat Hunting, Security Research
  mitre attack, misp, recorded future, indicators of compromise
  attack.mitre.org, misp-project.org, recordedfuture.com, talosintelligence.com
  incident response, malware protection, cybersecurity, network security, digital forensics, threat actors, attack campaigns, malware families
network-security: Network Security
  Firewalls, Intrusion Detection, Secure Networks
  fortinet, palo alto networks, pfsense, suricata, snort rules, opnsense
  fortinet.com, pfsense.org, opnsense.org, suricata.io
  networking, zero trust security, vpn services, cybersecurity, penetration testing, firewall policy, traffic inspection, network segmentation
cloud-security: Cloud Security
  Secure Cloud, Cloud Security Posture, Cloud Compliance
  wiz cloud, prisma cloud, aws iam, cloud security alliance
  cloudsecurityalliance.org, wiz.io, sysdig.com
  cloud computing, identity and access, zero trust security, containers and kubernetes, data security, misconfiguration, shared responsibility, workload protection
zero-trust-security: Zero Trust Security
  Zero Trust, Zero Trust Architecture, Zero Trust Networks
  zscaler, beyondcorp, cloudflare access, tailscale
  zscaler.com, tailscale.com, beyondcorp.com
  identity and access, network security, cloud security, vpn services, least privilege, device trust, continuous verification, microsegmentation
cryptography: Cryptography
  Encryption, Ciphers, Cryptology
  openssl, gnupg, public key encryption, elliptic curve, letsencrypt, post quantum cryptography
  openssl.org, gnupg.org, letsencrypt.org, cryptopals.com
  data security, mathematics, quantum computing, blockchain development, email security, hash functions, digital certificates, key exchange
data-security: Data Security
  Data Protection, Data Loss Prevention, Secure Data
  data loss prevention, veracrypt, disk encryption, haveibeenpwned
  haveibeenpwned.com, veracrypt.fr, cryptomator.org
  cryptography, backups, data protection law, cloud security, cybersecurity, sensitive data, data leak, access logs
email-security: Email Security
  Phishing Protection, Spam Filters, Secure Email
  dmarc, dkim, spf record, spamassassin, mxtoolbox, proofpoint
  mxtoolbox.com, proofpoint.com, dmarcian.com, rspamd.com
  email and webmail, malware protection, cybersecurity, cryptography, email marketing, sender authentication, spoofed mail, mail gateway
mobile-security: Mobile Security
  Phone Security, Smartphone Security, Secure Phones
  grapheneos, mobile device management, calyxos, spyware on phone
  grapheneos.org, calyxos.org, exodus-privacy.eu.org
  smartphones and tablets, application security, online privacy, android development, malware protection, app permissions, lost phone, screen lock
incident-response: Incident Response
  Security Incidents, Incident Management, Breach Response
  pagerduty, csirt, incident postmortem, opsgenie
  pagerduty.com, first.org, incident.io, sans.org
  digital forensics, threat intelligence, observability, cybersecurity, emergency preparedness, runbooks, containment, lessons learned
digital-forensics: Digital Forensics
  Computer Forensics, Forensic Analysis, OSINT
  autopsy forensics, volatility framework, osint framework, bellingcat
  sleuthkit.org, osintframework.com, bellingcat.com, volatilityfoundation.org
  incident response, reverse engineering, cybersecurity, crime, threat intelligence, disk image, evidence chain, metadata
penetration-testing: Penetration Testing
  Pentesting, Ethical Hacking, Bug Bounty
  kali linux, metasploit, hackerone, tryhackme, nmap, hack the box
  kali.org, hackerone.com, tryhackme.com, hackthebox.com, root-me.org
  red teaming, application security, network security, cybersecurity, reverse engineering, vulnerability scan, exploit, capture the flag
red-teaming: Red Teaming
  Red Team, Adversary Simulation, Offensive Security
  cobalt strike, bloodhound active directory, atomic red team, purple team
  offsec.com, atomicredteam.io, redteam.guide, specterops.io
  penetration testing, threat intelligence, cybersecurity, incident response, attack simulation, social engineering, lateral movement, blue team
reverse-engineering: Reverse Engineering
  Binary Analysis, Disassembly, Malware Analysis
  ghidra, ida pro, radare2, binary ninja, frida toolkit, crackme
  ghidra-sre.org, hex-rays.com, binary.ninja, frida.re
  digital forensics, compiler design, penetration testing, malware protection, c and c++, decompiler, assembly code, firmware dump
compiler-design: Compiler Design
  Compilers, Compiler Construction
  llvm, antlr, crafting interpreters, gcc compiler
  llvm.org, antlr.org, craftinginterpreters.com, gcc.gnu.org
  programming languages, algorithms, memory optimization, operating systems, functional programming, parser, lexer, code generation
operating-systems: Operating Systems
  Unix, Operating System Development
  freebsd, openbsd, osdev, posix, reactos, kernel development
  freebsd.org, osdev.org, openbsd.org, kernel.org
  linux, windows, macos, virtual machines, embedded systems, process scheduler, file system, system calls
distributed-systems: Distributed Systems
  Distributed Computing, Consensus Algorithms, Event Streaming
  apache kafka, raft consensus, zookeeper, jepsen, rabbitmq, crdt
  kafka.apache.org, jepsen.io, rabbitmq.com, raft.github.io
  microservices, databases, software architecture, containers and kubernetes, data engineering, eventual consistency, replication, partition tolerance
performance-testing: Performance Testing
  Load Testing, Stress Testing, Performance Tests
  jmeter, k6 load test, gatling load, locust load testing
  jmeter.apache.org, k6.io, gatling.io, locust.io
  software testing and qa, benchmarking, web performance, observability, virtual users, response time, throughput, bottleneck
memory-optimization: Memory Optimization
  Memory Management, Memory Leaks, Memory Profiling
  valgrind, heap snapshot, jemalloc, garbage collector tuning
  valgrind.org, jemalloc.net
  c and c++, rust, benchmarking, operating systems, compiler design, heap and stack, cache locality, allocation
dependency-management: Dependency Management
  Package Management, Package Managers, Software Supply Chain
  dependabot, renovate bot, yarn lockfile, npm audit
  libraries.io, yarnpkg.com, pnpm.io, deps.dev
  monorepos, application security, open source, software licensing, javascript and typescript, semantic versioning, outdated packages, lock file
monorepos: Monorepos
  Monorepo Setup, Monorepo Tools, Multi-Package Repositories
  turborepo, nrwl, lerna, bazel
  monorepo.tools, nx.dev, turborepo.com, bazel.build
  version control, dependency management, continuous integration, developer tools, shared packages, build cache, workspace setup
benchmarking: Benchmarking
  Benchmarks, Hardware Benchmarks, Speed Comparison
  geekbench, cinebench, 3dmark, passmark
  geekbench.com, passmark.com, 3dmark.com, phoronix.com
  performance testing, graphics cards, pc building, speed tests, memory optimization, test results, score comparison, baseline
observability: Observability
  Application Monitoring, Distributed Tracing, Log Management
  grafana, prometheus metrics, datadog, opentelemetry, elastic kibana, splunk
  grafana.com, prometheus.io, datadoghq.com, opentelemetry.io, sentry.io
  server monitoring, devops, microservices, incident response, distributed systems, metrics dashboard, traces and logs, error tracking
microservices: Microservices
  Microservice Architecture, Service-Oriented Architecture, Service Mesh
  istio, grpc, api gateway, saga pattern
  microservices.io, grpc.io, istio.io
  software architecture, containers and kubernetes, distributed systems, backend development, api integrations, service boundaries, event-driven design, circuit breaker
webassembly: WebAssembly
  Wasm, WebAssembly Modules, Wasm Runtime
  wasmtime, emscripten, wasmer, wasi
  webassembly.org, wasmtime.dev, emscripten.org, wasmer.io
  rust, web standards, c and c++, web performance, compiler design, browser sandbox, binary format, near-native speed
quantum-computing: Quantum Computing
  Quantum Computers, Quantum Programming, Quantum Algorithms
  qiskit, qubit, ibm quantum, quantum supremacy
  qiskit.org, quantum.ibm.com, pennylane.ai, quantamagazine.org
  physics, cryptography, algorithms, mathematics, superposition, entanglement, quantum gates, error correction
blockchain-development: Blockchain Development
  Smart Contracts, Web3 Development, Blockchain Programming
  solidity, ethereum developer, hardhat, web3js, solana program, metamask sdk
  soliditylang.org, ethereum.org, hardhat.org, alchemy.com
  cryptocurrency, nfts, cryptography, distributed systems, backend development, decentralized apps, token standard, testnet
`;
