/** Devices. `category-lines.ts` describes the format. */
export const devices = `
smartphones-tablets: Smartphones and Tablets
  Phones and Tablets, Smartphones, Mobile Phones
  iphone, samsung galaxy, google pixel, ipad
  gsmarena.com, phonearena.com
  phone comparison, e-readers, mobile carriers and wireless plans, smartwatches, gadgets, app stores, device repair, touchscreen
laptops: Laptops
  Notebook Computers, Laptop Reviews, Ultrabooks
  thinkpad, macbook pro, dell xps, chromebook, zenbook, framework laptop
  notebookcheck.com, notebooksbilliger.de, laptopmag.com, frame.work, laptopspirit.fr
  desktop pcs, macos, windows, device repair, monitors, battery life, docking station, portable computer
desktop-pcs: Desktop PCs
  Desktop Computers, Gaming PCs, Mini PCs
  gaming pc, mini pc, intel nuc, workstation pc
  alternate.de, mindfactory.de, ldlc.com, alienware.com
  pc building, laptops, monitors, windows, pc games, tower case, office computer, prebuilt system
pc-building: PC Building
  Custom PC Builds, PC Parts, Computer Hardware
  pcpartpicker, ryzen, intel core, motherboard, cpu cooler, power supply calculator
  pcpartpicker.com, computerbase.de, tomshardware.com, topachat.com, pccomponentes.com
  graphics cards, desktop pcs, benchmarking, monitors, device repair, processor, memory modules, cable management
graphics-cards: Graphics Cards
  GPUs, Video Cards, GPU Benchmarks
  geforce, rtx, radeon, nvidia driver, gpu comparison
  nvidia.com, amd.com, techpowerup.com, videocardz.com
  pc building, graphics programming, pc games, benchmarking, monitors, video memory, frame rates, overclocking
monitors: Monitors
  Computer Monitors, PC Displays, Gaming Monitors
  ultrawide monitor, oled monitor, curved monitor, monitor calibration
  rtings.com, displayspecifications.com, eizo.com, prad.de
  graphics cards, desktop pcs, home office, televisions, refresh rate, screen resolution, monitor arm, color accuracy
keyboards: Keyboards
  Mechanical Keyboards, Keycaps, Computer Mice
  keychron, mechanical switches, logitech mouse, qmk firmware
  keychron.com, qmk.fm, geekhack.org, deskthority.net, logitech.com
  desktop pcs, home office, gadgets, typography, key switches, keyboard layout, wireless mouse, hot-swappable
printers-scanners: Printers and Scanners
  Printers, Document Scanners, Ink and Toner
  laserjet, epson ecotank, brother printer, ink cartridge
  epson.com, brother.com, druckerchannel.de
  3d printing, pdf tools, home office, documents and word processing, inkjet, paper tray, toner refill, printer driver
3d-printing: 3D Printing
  3D Printers, 3D Prints, 3D Print Models
  prusa, bambu lab, thingiverse, printables model, cura slicer, creality
  thingiverse.com, printables.com, prusa3d.com, bambulab.com, makerworld.com
  3d modeling, cad, printers and scanners, diy projects, miniature painting, filament, print bed, layer height
headphones-audio-equipment: Headphones and Audio Equipment
  Headphones, Earbuds, Microphones
  airpods, sennheiser, bose quietcomfort, beyerdynamic, audio interface, focusrite
  sennheiser.com, thomann.de, head-fi.org, beyerdynamic.com
  speakers and hi-fi, music production, podcasting, gadgets, noise cancelling, studio microphone, wireless earphones, sound quality
speakers-hi-fi: Speakers and Hi-Fi
  Hi-Fi Systems, Loudspeakers, Home Audio
  sonos, bluetooth speaker, soundbar, marantz, klipsch, denon receiver
  sonos.com, whathifi.com, teufel.de, son-video.com, hifi-forum.de
  headphones and audio equipment, vinyl records, televisions, music streaming, amplifier, turntable setup, surround sound, subwoofer
televisions: Televisions
  TVs, Home Theater, Projectors
  oled tv, samsung tv, apple tv 4k, chromecast, tv comparison, home cinema projector
  flatpanelshd.com, hdtvtest.co.uk, lesnumeriques.com, projectorcentral.com
  streaming services, speakers and hi-fi, monitors, tv series, gadgets, screen size, wall mount, picture settings
e-readers: E-readers
  E-Book Readers, E-Ink Devices, Ebook Readers
  kindle paperwhite, kobo reader, tolino, pocketbook reader
  kobo.com, mytolino.de, e-reader-forum.de, the-ebook-reader.com
  e-books, smartphones and tablets, read-it-later apps, books, libraries, paper-like screen, front light, reading device
smartwatches: Smartwatches
  Fitness Trackers, Wearables, Smart Rings
  apple watch, garmin forerunner, fitbit, galaxy watch, amazfit, oura ring
  garmin.com, fitbit.com, dcrainmaker.com, montre-cardio-gps.fr
  watches, fitness, running, smartphones and tablets, gadgets, heart rate, step counter, sleep tracking
cameras: Cameras
  Digital Cameras, Camera Lenses, Camera Reviews
  dpreview, sony alpha, canon eos, fujifilm, nikon, gopro, mirrorless camera
  dpreview.com, nikon.com, fujifilm-x.com, digitalkamera.de, kenrockwell.com
  photography, drones, film making, photo editing, analog photography, lens mount, sensor size, tripod
drones: Drones
  Quadcopters, Drone Flying, Aerial Drones
  dji mavic, dji mini, fpv drone, betaflight
  dji.com, betaflight.com, dronexl.co, drohnen.de, studiosport.fr
  cameras, aviation, robotics, film making, aerial footage, flight zones, remote pilot, propellers
virtual-reality: Virtual Reality
  VR, Augmented Reality, VR Headsets
  meta quest, oculus, apple vision pro, steamvr, htc vive, mixed reality
  meta.com, uploadvr.com, roadtovr.com, vive.com, mixed-news.com
  video games, game engines, 3d modeling, gadgets, flight simulation, headset tracking, immersive worlds, motion sickness
gadgets: Gadgets
  Tech Gadgets, Consumer Electronics, Tech Reviews
  engadget, wirecutter, the verge reviews, power bank, kickstarter gadget, smart glasses
  engadget.com, theverge.com, heise.de, xataka.com, frandroid.com
  smartphones and tablets, smartwatches, smart home and iot, gift ideas, headphones and audio equipment, new technology, hands-on review, accessories
device-repair: Device Repair
  Phone Repair, Computer Repair, Repair Guides
  ifixit, screen replacement, battery replacement, right to repair
  ifixit.com, repaircafe.org, fixpart.de, spareka.fr
  smartphones and tablets, laptops, electronics, home appliances, recycling, spare parts, teardown, water damage
retro-computing: Retro Computing
  Vintage Computers, Old Computers, Home Computers
  commodore, amiga 500, atari computer, sinclair spectrum, msdos, winworld
  winworldpc.com, c64-wiki.com, computerhistory.org, vogons.org, amiga-news.de
  retro games, operating systems, electronics, pixel art, desktop pcs, floppy disks, emulator, punch cards
`;
