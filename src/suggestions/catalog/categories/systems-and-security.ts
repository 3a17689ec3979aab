/** Systems and security. `category-lines.ts` describes the format. */
export const systemsAndSecurity = `
system-administration: System Administration
  Sysadmin, Server Administration, Server Management
  ansible, active directory, webmin, serverfault
  serverfault.com, ansible.com, webmin.com, learn.microsoft.com
  linux, command line, server monitoring, networking, backups, user accounts, patch management, remote desktop
linux: Linux
  Linux Distributions, Ubuntu, Debian
  fedora linux, arch linux, linux mint, systemd
  ubuntu.com, debian.org, archlinux.org, linuxmint.com, distrowatch.com
  command line, open source, system administration, operating systems, raspberry pi, desktop environment, kernel modules, package manager
windows: Windows
  Microsoft Windows, Windows Tips, Windows Tricks
  windows update, powershell, microsoft store, windows registry
  windowscentral.com, elevenforum.com, deskmodder.de
  desktop pcs, operating systems, system administration, command line, malware protection, taskbar, blue screen, device drivers
macos: macOS
  Mac Tips, Mac Apps
  macbook, imac, macrumors, homebrew formulae
  macrumors.com, 9to5mac.com, brew.sh, macwelt.de, macg.co
  laptops, swift and ios, operating systems, command line, app stores, menu bar, disk image, system preferences
command-line: Command Line
  Terminal Commands, Shell Scripting, Command Line Tools
  bash script, zsh, tmux, fish shell
  explainshell.com, ohmyz.sh, tldr.sh, ss64.com
  linux, developer tools, system administration, automation, code editors, shell prompt, pipes and filters, dotfiles
containers-kubernetes: Containers and Kubernetes
  Docker, Kubernetes, Container Orchestration
  docker compose, podman, helm chart, kubectl
  docker.com, kubernetes.io, helm.sh, podman.io
  devops, microservices, cloud computing, self-hosting, continuous integration, container images, pods, cluster management
cloud-computing: Cloud Computing
  Cloud Platforms, Cloud Infrastructure, Serverless
  amazon web services, microsoft azure, google cloud, digitalocean
  aws.amazon.com, azure.microsoft.com, cloud.google.com, digitalocean.com, scaleway.com
  containers and kubernetes, devops, web hosting, cloud security, virtual machines, infrastructure as a service, cloud costs, object storage
devops: DevOps
  Site Reliability Engineering, Platform Engineering, Infrastructure as Code
  terraform, argocd, pulumi, sre book
  terraform.io, devops.com, pulumi.com, roadmap.sh
  continuous integration, containers and kubernetes, observability, cloud computing, automation, deployment strategy, release engineering, on-call rotation
server-monitoring: Server Monitoring
  Uptime Monitoring, Infrastructure Monitoring, Status Pages
  nagios, zabbix, uptime kuma, uptimerobot
  zabbix.com, nagios.org, uptimerobot.com, checkmk.com
  observability, system administration, devops, networking, homelab, alerting, disk usage, health checks
backups: Backups
  Data Backup, Backup Software, Data Recovery
  backblaze, veeam, restic, time machine backup
  backblaze.com, veeam.com, acronis.com, restic.net
  cloud storage, network storage, data security, system administration, incremental backup, restore points, disaster recovery, off-site copy
networking: Networking
  Computer Networks, Network Administration, Network Engineering
  cisco, wireshark, mikrotik, ccna
  cisco.com, mikrotik.com, wireshark.org, networklessons.com
  home networking, network security, system administration, vpn services, routing, switches, ip addresses, firewall rules
virtual-machines: Virtual Machines
  Virtualization, Hypervisors, VMs
  virtualbox, vmware, proxmox, vagrant
  virtualbox.org, vmware.com, proxmox.com, qemu.org
  homelab, cloud computing, containers and kubernetes, operating systems, guest system, snapshots, virtual disk, nested virtualization
cybersecurity: Cybersecurity
  Cyber Security, Information Security, Computer Security
  krebs on security, bleepingcomputer, infosec, enisa
  krebsonsecurity.com, bleepingcomputer.com, bsi.bund.de, cyber.gouv.fr, incibe.es
  network security, application security, malware protection, data security, threat intelligence, data breach, phishing, vulnerabilities
application-security: Application Security
  AppSec, Secure Coding, Web Application Security
  owasp, snyk, burp suite, sql injection
  owasp.org, snyk.io, portswigger.net, semgrep.dev
  penetration testing, cybersecurity, code review, dependency management, software testing and qa, cross-site scripting, threat modeling, secure defaults
identity-access: Identity and Access
  Identity Management, Single Sign-On, Access Management
  okta, keycloak, auth0, oauth
  okta.com, keycloak.org, auth0.com, oauth.net
  zero trust security, password managers, application security, cloud security, user permissions, multi-factor authentication, login sessions, passkeys
online-privacy: Online Privacy
  Internet Privacy, Digital Privacy, Privacy Tools
  tor project, privacy guides, duckduckgo privacy, digital footprint
  privacyguides.org, eff.org, torproject.org, kuketz-blog.de, cnil.fr
  vpn services, ad blockers, password managers, data protection law, web browsers, cookies and tracking, anonymity, fingerprinting
malware-protection: Malware Protection
  Antivirus, Virus Protection, Anti-Malware
  malwarebytes, windows defender, bitdefender, virustotal, kaspersky, ransomware
  malwarebytes.com, virustotal.com, av-test.org, bitdefender.com
  cybersecurity, email security, online privacy, windows, virus scanner, trojan, spyware, quarantine
homelab: Homelab
  Home Server Lab, Home Server, Home Lab
  truenas scale, proxmox homelab, unraid, servethehome
  servethehome.com, unraid.net, truenas.com
  self-hosting, virtual machines, network storage, home networking, raspberry pi, server rack, mini pc, power consumption
self-hosting: Self-Hosting
  Self-Hosted Apps, Self-Hosted Software, Private Cloud
  nextcloud, yunohost, awesome selfhosted, coolify
  nextcloud.com, yunohost.org, selfh.st, coolify.io
  homelab, open source, containers and kubernetes, web hosting, online privacy, reverse proxy, own server, home cloud
network-storage: Network Storage
  NAS, Network Attached Storage, Home NAS
  synology, qnap, truenas core, raid calculator
  synology.com, qnap.com, openmediavault.org, nascompares.com
  backups, homelab, home networking, cloud storage, hard drives, disk bays, shared folders, media server
home-networking: Home Networking
  Wi-Fi Routers, Home Wi-Fi, Home Network
  fritz box, eero, mesh wifi, netgear
  avm.de, tp-link.com, ui.com, netgear.com
  networking, speed tests, smart home and iot, network storage, wireless router, signal strength, fiber connection, powerline adapter
smart-home-iot: Smart Home and IoT
  Smart Home, Internet of Things, Home Automation
  home assistant, philips hue, zigbee, openhab, homekit, shelly plug
  home-assistant.io, philips-hue.com, openhab.org, domotique-info.fr, siio.de
  automation, home security, energy saving, raspberry pi, lighting, smart plugs, motion sensor, connected devices
raspberry-pi: Raspberry Pi
  Raspberry Pi Projects, Single-Board Computers, Pi Zero
  raspbian, pi hole, retropie, gpio
  raspberrypi.com, pimylifeup.com, pi-hole.net, raspberry-pi.fr
  embedded systems, homelab, electronics, linux, smart home and iot, sd card image, camera module, python scripts
`;
