/** Film, television and sound. `category-lines.ts` describes the format. */
export const filmTelevisionAndSound = `
movies: Movies
  Films, Film Posters and Trailers, Blockbusters
  imdb, movie trailer, letterboxd, oscars
  imdb.com, letterboxd.com, filmstarts.de, allocine.fr, filmaffinity.com
  film reviews, streaming services, cinemas, tv series, film making, director, sequel, film cast, screenplay

film-reviews: Film Reviews
  Movie Reviews, Film Critics
  rotten tomatoes, roger ebert, metacritic
  rottentomatoes.com, rogerebert.com, metacritic.com, epd-film.de, critikat.com
  movies, documentaries, horror movies, cinemas, film critic, film essay, spoiler free, film festival

film-making: Film Making
  Filmmaking, Cinematography, Film Directing
  cinematographer, camera rig, short film, film set
  nofilmschool.com, studiobinder.com, indiefilmhustle.com, filmmachen.de, premiumbeat.com
  video editing, screenwriting, movies, cameras, storyboard, gimbal, lighting setup, film crew, color grading

video-editing: Video Editing
  Video Editors, Video Production, Post-Production
  davinci resolve, premiere pro, final cut pro, capcut, ffmpeg
  blackmagicdesign.com, capcut.com, videoaktiv.de, creativecow.net, shotcut.org
  film making, motion design, youtube channels, screen recording, timeline editing, video transition, subtitles, green screen

documentaries: Documentaries
  Documentary Films, Docuseries
  arte doku, nature documentary, louis theroux
  arte.tv, topdocumentaryfilms.com, documentaryheaven.com, curiositystream.com, tenk.fr
  movies, history, true crime, wildlife, streaming services, filmed report, eyewitness, archival footage

horror-movies: Horror Movies
  Horror Films, Scary Movies, Slasher Films
  nightmare on elm street, found footage, zombie movie, jump scare
  bloody-disgusting.com, dreadcentral.com, moviepilot.de, aullidos.com
  movies, halloween, film reviews, streaming services, slasher, exorcism, gore, vampire film

streaming-services: Streaming Services
  Video Streaming, Streaming Platforms, Video on Demand
  netflix, disney plus, prime video, justwatch, hulu
  netflix.com, disneyplus.com, justwatch.com, ardmediathek.de, filmin.es
  movies, tv series, televisions, documentaries, subscription plan, watchlist, mediathek, streaming device, binge

tv-series: TV Series
  TV Shows, Television Series, Sitcoms
  breaking bad, season finale, stranger things, episode guide
  tvmaze.com, thetvdb.com, serienjunkies.de, betaseries.com, fernsehserien.de
  streaming services, movies, anime, screenwriting, new season, spin off, miniseries, pilot episode, soap opera

anime: Anime
  Anime Series, Japanese Animation
  crunchyroll, studio ghibli, myanimelist, dragon ball
  crunchyroll.com, myanimelist.net, anime2you.de, adkami.com, anilist.co
  manga, cartoons, costumes and cosplay, animation, otaku, subbed, isekai, anime opening

cartoons: Cartoons
  Animated Series, Cartoon Characters, Cartoon Shows
  pixar, simpsons, looney tunes, spongebob
  cartoonnetwork.com, cartoonbrew.com, nick.com, toggo.de, pixar.com
  animation, comics, anime, movies, voice cast, slapstick, kids tv

cinemas: Cinemas
  Movie Theaters, Showtimes, Movie Tickets
  imax, multiplex, drive in theater, cinemaxx
  fandango.com, kino.de, cinemaxx.de, ugc.fr, cinesa.es
  movies, events and tickets, film reviews, city breaks, popcorn, cinema program, art house, film premiere

youtube-channels: YouTube Channels
  YouTubers, Video Creators, Vlogs
  mrbeast, youtube algorithm, youtube shorts
  socialblade.com, vidiq.com, tubebuddy.com, tubefilter.com, noxinfluencer.com
  live streaming, video editing, video marketing, podcasting, subscribers, thumbnail, watch time, video playlist

live-streaming: Live Streaming
  Streamers, Broadcasting Live, Game Streaming
  twitch, obs, obs studio, streamlabs, livestream
  twitch.tv, obsproject.com, streamlabs.com, kick.com, restream.io
  youtube channels, video games, esports, webinar, overlay, chat bot commands, bitrate, capture card, screen recording

theater: Theater
  Theatre, Stage Plays, Drama Classes
  broadway play, theatre tickets, improv theater, playwright
  playbill.com, whatsonstage.com, nachtkritik.de, comedie-francaise.fr, teatroateatro.com
  opera, musicals, events and tickets, classic literature, monologue, rehearsal, acting class, stage design

opera: Opera
  Opera Houses, Opera Arias, Operetta
  verdi, puccini, bayreuth, metropolitan opera
  metopera.org, operabase.com, bayreuther-festspiele.de, operadeparis.fr, teatroreal.es
  classical music, theater, singing, musicals, soprano, tenor, libretto, overture

musicals: Musicals
  Musical Theater, Broadway Shows, West End
  lion king musical, phantom of the opera, wicked musical, show tunes
  broadway.com, musicalzentrale.de, stage-entertainment.de, musicalavenue.fr, officiallondontheatre.com
  theater, opera, dancing, events and tickets, singing, cast recording, musical score, chorus line

celebrities: Celebrities
  Film Stars, Gossip, Famous People
  paparazzi, kardashian, red carpet, taylor swift
  people.com, tmz.com, gala.de, purepeople.com, hola.com
  movies, fashion, biographies, music, gossip column, hollywood, influencer, celebrity couple

music: Music
  Songs and Artists, Musicians, Music Videos
  genius lyrics, song lyrics, rolling stone
  genius.com, last.fm, rollingstone.com, laut.de, jenesaispop.com
  music streaming, new albums, concerts, rock music, singer, discography, music charts, band

music-streaming: Music Streaming
  Playlists, Music Apps, Listen Online
  spotify, deezer, soundcloud, apple music
  spotify.com, deezer.com, tidal.com, soundcloud.com, qobuz.com
  music, new albums, podcasts, radio, lossless audio, offline listening, music subscription

new-albums: New Albums
  Album Reviews, New Music, Album Releases
  pitchfork, debut album, release friday, track by track
  pitchfork.com, albumoftheyear.org, plattentests.de, lesinrocks.com, mondosonoro.com
  music, vinyl records, music streaming, rock music, tracklist, best albums, new single, deluxe edition

concerts: Concerts
  Live Music, Gigs, Tour Dates
  setlist, songkick, world tour, concert tickets, bandsintown
  songkick.com, setlist.fm, bandsintown.com, infoconcert.com, jambase.com
  festivals, events and tickets, music, rock music, live album, support act, concert hall, encore

vinyl-records: Vinyl Records
  Vinyl Albums, Record Collecting, Turntables
  discogs, record store day, record player, vinyl pressing
  discogs.com, recordstoreday.com, thevinylfactory.com, hhv.de, vinyl-digital.com
  music, speakers and hi-fi, new albums, collecting, phono cartridge, record sleeve, crate digging

classical-music: Classical Music
  Orchestras, Symphonies, Classical Composers
  beethoven, mozart, johann sebastian bach, chopin
  classicfm.com, gramophone.co.uk, br-klassik.de, francemusique.fr, imslp.org
  opera, piano, violin, sheet music, concerto, conductor, chamber music, string quartet

jazz: Jazz
  Jazz Musicians, Blues Music, Swing Music
  miles davis, john coltrane, bebop, blue note records
  allaboutjazz.com, jazztimes.com, jazzthing.de, jazzmagazine.com, downbeat.com
  music theory, piano, music, concerts, saxophone, improvisation, trumpet, big band, double bass

rock-music: Rock Music
  Rock Bands, Indie Rock, Punk
  beatles, pink floyd, led zeppelin, punk rock
  loudersound.com, nme.com, ultimateclassicrock.com, visions.de, rockandfolk.com
  metal, guitar, concerts, music, grunge, riff, rolling stones, alternative rock, frontman

metal: Metal
  Heavy Metal, Metalheads, Death Metal
  metallica, iron maiden, black metal, rammstein
  metal-archives.com, metal-hammer.de, blabbermouth.net, metalinjection.net, metalorgie.com
  rock music, guitar, festivals, drums, headbanging, thrash, doom metal, growling

hip-hop: Hip-Hop
  Rap Music, Rappers, Rhythm and Blues
  eminem, kendrick lamar, boom bap, hip hop beats
  hotnewhiphop.com, hiphopdx.com, hiphop.de, booska-p.com, xxlmag.com
  djing, music production, street art, dancing, freestyle rap, mixtape, trap music, rap lyrics, sampling

electronic-music: Electronic Music
  Techno, House Music, EDM
  daft punk, aphex twin, trance music, drum and bass, berghain
  ra.co, beatport.com, groove.de, traxmag.com
  djing, synthesizers, music production, festivals, ambient music, rave, dubstep, nightclub

folk-music: Folk Music
  Country Music, World Music, Traditional Songs
  bob dylan, bluegrass, irish folk, singer songwriter, flamenco
  folkradio.co.uk, folker.de, theboot.com, 5planetes.com, folkworld.eu
  guitar, songwriting, violin, music, banjo, americana, folk song, accordion

music-production: Music Production
  Home Recording, Music Producers, Mixing and Mastering
  ableton live, logic pro, fl studio, pro tools, beatmaking
  ableton.com, soundonsound.com, gearspace.com, amazona.de, audiofanzine.com
  audio plugins, synthesizers, songwriting, sound effects, mixdown, recording studio, audio interface, daw, studio monitors

audio-plugins: Audio Plugins
  VST Plugins, Virtual Instruments, Audio Effects
  vst, native instruments, reverb plugin, waves audio, fabfilter
  kvraudio.com, native-instruments.com, pluginboutique.com, plugin-alliance.com, fabfilter.com
  music production, synthesizers, sound effects, podcasting, equalizer, compressor, sample library, audio unit

djing: DJing
  DJs, Disc Jockeys, Turntablism
  rekordbox, serato, beatmatching
  serato.com, digitaldjtips.com, rekordbox.com, djlab.de, mixxx.org
  electronic music, hip-hop, vinyl records, music production, crossfader, mixtape, club night

music-theory: Music Theory
  Chords and Scales, Musical Harmony, Ear Training
  circle of fifths, chord progression, ear trainer, major scale, counterpoint
  musictheory.net, teoria.com, hooktheory.com, lehrklaenge.de, musictheory.pugetsound.edu
  songwriting, sheet music, piano, guitar, interval, minor key, time signature, solfege, triad

songwriting: Songwriting
  Writing Songs, Lyrics Writing, Composing Melodies
  songwriter, lyric writing, rhymezone, chorus and verse, melody ideas
  songwriting.net, rhymezone.com, americansongwriter.com, masterwriter.com
  music theory, music production, guitar, poetry, hook line, song structure, composer, bridge section

sheet-music: Sheet Music
  Music Scores, Music Notation, Tablature
  musescore, sheet music download, sibelius, lilypond, choir score
  musescore.com, sheetmusicplus.com, free-scores.com, stretta-music.de
  piano, guitar, music theory, classical music, sight reading, notes for piano, clef, transpose

guitar: Guitar
  Guitarists, Electric Guitars, Guitar Lessons
  ukulele, fender, gibson, ultimate guitar, guitar tabs
  ultimate-guitar.com, justinguitar.com, gitarrebass.de, guitariste.com, fender.com
  rock music, songwriting, music theory, sheet music, bass guitar, fretboard, strumming, amplifier, capo

piano: Piano
  Pianists, Keyboard Instruments, Piano Lessons
  steinway, digital piano, flowkey, grand piano
  pianoworld.com, flowkey.com, pianostreet.com, steinway.com, pianoweb.fr
  classical music, sheet music, music theory, jazz, etude, fingering, piano tuning

drums: Drums
  Drummers, Percussion, Drum Kits
  drumming, drum kit, snare drum, cymbals
  drumeo.com, moderndrummer.com, drummerforum.de, batteur.com
  rock music, metal, music production, sheet music, drumsticks, paradiddle, electronic drums

singing: Singing
  Vocal Training, Singers, Choirs
  vocal coach, vocal range, singing lessons
  singwise.com, chorverband.de, vocalist.org.uk, choralnet.org
  karaoke, songwriting, opera, musicals, vocal cords, breath support, falsetto, harmony singing

violin: Violin
  Fiddle, String Instruments, Cello
  stradivarius, violinist, cello lessons, suzuki method
  violinist.com, thestrad.com, geige24.com, violinonline.com
  classical music, sheet music, folk music, music theory, viola, rosin, vibrato, luthier

synthesizers: Synthesizers
  Synths, Modular Synths, Sound Design
  moog, eurorack, korg, analog synth, serum presets
  moogmusic.com, modulargrid.net, synthtopia.com, korg.com, sequencer.de
  electronic music, music production, audio plugins, electronics, oscillator, midi controller, drum machine, envelope filter

radio: Radio
  Radio Stations, Internet Radio, Broadcasters
  tunein, radio garden, deutschlandfunk, npr
  radio.garden, tunein.com, radio.de, radiofrance.fr, cadenaser.com
  music streaming, podcasts, news, amateur radio, live radio, radio show, broadcast

voice-acting: Voice Acting
  Voice-Over, Dubbing, Voice Actors
  voiceover demo, dubbing studio, voice reel, synchronsprecher
  voices.com, synchronkartei.de, backstage.com, rsdoublage.com, eldoblaje.com
  audiobooks, animation, podcasting, ai audio generation, narrator, microphone technique, vocal warm up, casting call

podcasting: Podcasting
  Podcast Production, Starting a Podcast, Podcast Hosting
  podcaster, podigee, podcast microphone, buzzsprout
  buzzsprout.com, podigee.com, ausha.co, riverside.fm, thepodcasthost.com
  podcasts, audio plugins, voice acting, content marketing, podcast episode, shure sm7b, show notes, podcast intro, interview guests

sound-effects: Sound Effects
  Sound Libraries, Foley, Royalty-Free Sounds
  freesound, foley artist, field recording, ambience loop
  freesound.org, soundbible.com, zapsplat.com, hoerspielbox.de, lasonotheque.org
  music production, video editing, game development, audio plugins, sample pack, sound design library, jingle, background music

karaoke: Karaoke
  Sing-Along, Karaoke Songs, Karaoke Machines
  singstar, karaoke version, smule, karaoke bar, instrumental track
  karafun.com, karaoke-version.com, smule.com, singa.com, ultrastar-es.org
  singing, party planning, music, music streaming, duet, lyrics on screen, backing track, wireless microphone
`;
